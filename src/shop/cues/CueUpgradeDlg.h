#pragma once
#include <array>
#include <vector>

#include "shop/cues/UICueProperty.h"
#include "ui/panel/DlgPanel.h"

struct CueData;

/// Upgrades a cue of the player, one level at a time, for piece coins (`PlayerData::cuePieceNum`). The coins
/// fly into the cue, the cue grows for a moment, and the bars of its values become longer.
class CueUpgradeDlg : public DlgPanel {
 public:
  FIELDS(DlgPanel, badge, title, cue, rays, sparks, light, levels, levelFrom, arrow, levelTo, properties,
         ownedCueFragNum, fragSprites, upgradeBtn, upgradeCost)
  Ref<Sprite> badge, cue, rays, light;  ///< `light` flashes when all coins have reached the cue
  Ref<Label> title, levelFrom, levelTo, ownedCueFragNum, upgradeCost;
  Ref<Node> sparks, arrow;
  Ref<Widget> levels;                            ///< contains `levelFrom`, `arrow` and `levelTo`
  std::array<Ref<UICueProperty>, 4> properties;  ///< force, aim, spin, time
  std::vector<Ref<Sprite>> fragSprites;          ///< piece coins that fly from the counter to the cue
  Ref<Button> upgradeBtn;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int cueId);
  void Create() override;
  void Refresh() override;
  void HideOver() override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void OnUpgrade();
  /// `pieceCoinsBefore`: the player's piece coins before the upgrade.
  void ResponseUpgradeCue(bool isForThisCue, int result, int64_t pieceCoinsBefore);
  void UpdateLevelLabel();
  void UpdateBtn();
  void DoAnims(int64_t pieceCoinsBefore);
  /// Sets the positions of the flying coins and the size of the cue, `now` seconds after the start.
  void FlyFrags(float now, int64_t pieceCoinsBefore);
  void EndAnims();
  int Level() const;  ///< of the player's cue; 0 is the first level

  int cueId_ = 0;
  Sequence animation_;  ///< empty while nothing moves
};
