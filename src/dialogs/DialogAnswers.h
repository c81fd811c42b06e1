#pragma once
#include <optional>

#include "engine/scene/Component.h"
#include "net/NetMgr.h"
#include "proto/shared.fwd.h"
#include "ui/panel/BasePanel.h"

/// Opens a dialog when the player starts an operation, such as a purchase, and passes the server's answers to
/// the open dialogs. After a login, adds the dialogs about updates and gifts to the `DlgQueue`.
class DialogAnswers : public Component {
 public:
  void Create() override;

 private:
  void ShowUpdate(const NetMgr::UpdateDialog& update);
  void ShowLoginBonus(NetMgr::LoginBonus reason, const CCBonus& bonus);

  Ref<BasePanel> updateDialog_;  ///< the update dialog that was opened last
  /// Own the steps in the `DlgQueue` that open the update dialog and the news. A new step replaces the old
  /// step.
  std::optional<Alive> updateStepOwner_, newsStepOwner_;
};
