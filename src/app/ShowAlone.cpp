#include "app/ShowAlone.h"

#include "app/Game.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "ui/host/UIMgr2D.h"

bool ShowAlone(const std::string& path) {
  if (!layoutExists(path)) return false;
  Node::create("GameMgr").add<Game>();
  const auto dialog = DlgPanelCtr::NameOf(path);
  if (dialog.empty()) return showLayout(path, true) != nullptr;
  instantiate("scene/Dialogs");
  return UIMgr2D::Instance().dlgPanelCtr->OpenSample(dialog) != nullptr;
}
