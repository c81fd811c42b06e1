#pragma once
#include "engine/scene/Component.h"
#include "net/NetMgr.h"
#include "proto/shared.fwd.h"

/// Opens the dialogs of an operation when it begins, brings them the server's answers, and lines up what a
/// login has to tell.
class DialogAnswers : public Component {
 public:
  void Create() override;

 private:
  void ShowUpdate(const NetMgr::UpdateDialog& update);
  void ShowLoginBonus(NetMgr::LoginBonus kind, const CCBonus& bonus);
};
