#pragma once
#include "player/settings/SettingDlgCtr.h"

/// The credits page of the settings. A tap anywhere on it leads back to the settings.
class CreditContentCtr : public Component {
 public:
  void OnClick() override { node().above<SettingDlgCtr>()->ShowCredits(false); }
};
