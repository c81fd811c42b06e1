#pragma once
#include <array>

#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

/// Tells the player what a kind of cue box can contain.
class CueBoxInfDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, ok, title, fragments, text, chips, spin)
  Ref<Button> ok;
  /// `chips`: the most coins that the box can contain; `spin`: the chance of a free spin of the prize wheel.
  Ref<Label> title, text, chips, spin;
  std::array<Ref<Sprite>, 4> fragments;

  using DlgPanel::ShowIn;
  void ShowIn(int boxId, float duration);
  void Create() override;

 protected:
  void Init() override;

 private:
  int boxId_ = 0;
};
