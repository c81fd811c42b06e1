#pragma once
#include "dialogs/rewards/LampDlg.h"

/// Waits for the server's word, and holds the thing that it brings.
class AnswerDlg : public LampDlg {
 public:
  FIELDS(LampDlg, thing)
  Ref<PackRewardItem> thing;

  void OnClose() override;
  bool IOnBackHide() override;

 protected:
  bool given_ = false;  ///< something lies on the cloth, and flies home when it closes
};
