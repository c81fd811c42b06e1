#pragma once
#include <array>
#include <optional>

#include "dialogs/rewards/RewardItem1.h"
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

struct CueData;

/// What was in a box: the cue under its covers, and the one just won lifts off. With the fourth piece the
/// button makes the cue. A spare piece has become something else.
class CueDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, heading, badge, title, text, picture, glow, glints, covers, pieces, pieceIcons, pieceNum,
         stats, coinBack, exp, instead, insteadIcon, insteadNum, done, doneWord)
  Ref<Sprite> badge, picture, glow, insteadIcon;
  Ref<Widget> glints;  ///< over the part of the cue that comes to light, as `glow` is below it
  Ref<Label> heading, title, text, pieceNum, coinBack, exp, insteadNum, doneWord;
  std::array<Ref<Sprite>, 4> covers, pieceIcons;
  Ref<Node> pieces, instead;
  std::array<Ref<Node>, 4> stats;
  Ref<Button> done;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int cueId, std::optional<RewardItem1> given);
  void Create() override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void ShowPieces(int has);
  void LiftCover(size_t which, int has);
  void ShowInstead();
  void OnDone();

  int cueId_ = 36;
  std::optional<RewardItem1> given_;  ///< instead of the piece
  std::array<Vec3, 4> rest_{};
  Sequence lift_;
  bool composes_ = false;
};
