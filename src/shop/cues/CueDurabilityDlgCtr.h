#pragma once
#include <array>

#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

/// Tells the player that the cue in use has no energy left. Shows the cue's values with and without energy,
/// and offers to recharge it.
class CueDurabilityDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, picture, energy, charge, charged, empty, recharge, always, store)
  Ref<Sprite> picture;
  Ref<Label> energy, charge;                ///< `charge`: the coins that `recharge` costs
  std::array<Ref<Node>, 4> charged, empty;  ///< force, aim, spin, time: with and without energy
  Ref<Button> recharge;
  Ref<Button> always;  ///< recharges the cue automatically from now on
  Ref<Button> store;   ///< opens the cues in the shop

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  /// Closes the dialog, then calls `action` with the cue in use.
  void CloseThen(std::function<void(int cueId)> action);
  int energyAtStart_ = 0;  ///< shots that the cue had left when the dialog opened
};
