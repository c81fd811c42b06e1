#pragma once
#include <optional>

#include "engine/scene/Component.h"
#include "net/NetMgr.h"
#include "proto/shared.fwd.h"
#include "ui/panel/BasePanel.h"

/// Opens the dialogs of an operation when it begins, brings them the server's answers, and lines up what a
/// login has to tell.
class DialogAnswers : public Component {
 public:
  void Create() override;

 private:
  void ShowUpdate(const NetMgr::UpdateDialog& update);
  void ShowLoginBonus(NetMgr::LoginBonus kind, const CCBonus& bonus);

  Ref<BasePanel> update_;       ///< the dialog that tells of an update
  std::optional<Alive> asked_;  ///< owns its place in the queue; another one takes it away
};
