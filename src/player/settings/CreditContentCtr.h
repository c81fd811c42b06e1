#pragma once
#include "player/settings/SettingDlgCtr.h"

/// The credits page of the settings: a touch anywhere on it leads back.
class CreditContentCtr : public Component {
 public:
  void OnPress(bool down) override {
    if (!down) CloseCredit();
  }
  void CloseCredit() { node().above<SettingDlgCtr>()->ShowCredits(false); }
};
