#include "dialogs/notices/VersionUpdateDlgs.h"

#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/downloads/AssetFileInfo.h"
#include "data/downloads/VersionMgr.h"
#include "engine/scene/Resources.h"
#include "platform/Platform.h"

void VersionUpdateDlgCtr::ShowIn(float) {
  if (M_IsVisible()) return;  // the login and a notice may both open it
  Open(true);
  const bool must = VersionMgr::IS_FORCE_UPDATE;
  text->setText(must ? Dsp::VERSION_UPDATE_FORCE_DSP : Dsp::VERSION_UPDATE_DSP);
  thing->UpdateUI(
      {Var::VERSION_UPDATE_BONUS_TYPE, 0, Var::VERSION_UPDATE_BONUS_NUM, Var::VERSION_UPDATE_BONUS_NUM});
  Give({thing.get()});
  const bool leads = Platform::HasPage(Platform::Page::Update), isChoice = leads && !must;
  later->node().setActive(isChoice);
  ok->node().setX(isChoice ? 100 : 0);
  ok->node().find("caption")->get<Label>()->setText(leads ? "Update" : "OK");
}

void VersionUpdateDlgCtr::OnDone() {
  if (Platform::HasPage(Platform::Page::Update)) callBack_HideOver = [] { Platform::UpdateVersion(); };
  OnClose();
}

/// Loads the image from its downloaded package if necessary. The image then stays loaded.
bool VersionUpdateRomoteDlgCtr::IsMainTexAvailable() {
  constexpr const char* kName = "Update_Info";
  if (!atlases().find("Update_Info:Update_Info").sprite)
    if (const auto package = TextureFileInfo({kName}).Open())
      if (auto atlas = package->atlas(kName)) atlases().add(std::move(atlas));
  return atlases().find("Update_Info:Update_Info").sprite != nullptr;
}

void VersionUpdateRomoteDlgCtr::ShowIn(bool isGotoUpdate, float duration) {
  if (M_IsVisible() || !IsMainTexAvailable()) return;
  DlgPanel::ShowIn(duration);
  const bool must = isGotoUpdate && VersionMgr::IS_FORCE_UPDATE;
  title->setText(isGotoUpdate ? "NEW UPDATE" : "NEW FEATURES");
  const bool leads = isGotoUpdate && Platform::HasPage(Platform::Page::Update);
  SetItemVisible(ok, !leads);
  SetItemVisible(update, leads);
  SetItemVisible(later, leads && !must);
  SetItemVisible(force, must);
  SetItemVisible(closeBtn, !must);
  update->setX(must ? 0 : 100);
}

void VersionUpdateRomoteDlgCtr::OnUpdateVersion() {
  callBack_HideOver = [] { Platform::UpdateVersion(); };
  OnClose();
}
