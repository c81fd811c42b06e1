#pragma once
#include <array>
#include <optional>

#include "dialogs/rewards/RewardItem1.h"
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

struct CueData;

/// Shows the cue piece that the player has got, usually from a box. Covers hide the parts of the cue whose
/// pieces are missing, and the cover of the new piece lifts off. With the fourth piece, the button makes the
/// cue. If the player needs no more pieces of this cue, the dialog shows what the server has given instead.
class CueDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, heading, badge, title, text, picture, glow, glints, covers, pieces, pieceIcons, pieceNum,
         stats, coinBack, exp, instead, insteadIcon, insteadNum, done, doneWord)
  Ref<Sprite> badge, picture, glow, insteadIcon;
  Ref<Widget> glints;  ///< in front of the part that is being uncovered; `glow` is behind it
  /// `coinBack`, `exp`: the cue's bonuses. `insteadNum`: amount of the replacement.
  Ref<Label> heading, title, text, pieceNum, coinBack, exp, insteadNum, doneWord;
  std::array<Ref<Sprite>, 4> covers, pieceIcons;
  Ref<Node> pieces, instead;
  std::array<Ref<Node>, 4> stats;
  Ref<Button> done;

  using DlgPanel::ShowIn;
  /// `replacement`: what the player gets instead of the piece; empty: the player gets the piece.
  void ShowIn(float duration, int cueId, std::optional<RewardItem1> replacement);
  void Create() override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void ShowPieces(int ownedPieces);
  void LiftCover(size_t index, int ownedPieces);
  void ShowReplacement();
  void OnDone();

  int cueId_ = 36;  ///< any cue from a box; `ShowIn` sets it
  std::optional<RewardItem1> replacement_;
  std::array<Vec3, 4> coverPositions_{};  ///< in the layout
  Sequence animation_;
  bool canCompose_ = false;  ///< the player has all four pieces: the button makes the cue
};
