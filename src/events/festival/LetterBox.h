#pragma once
#include <array>
#include <vector>

#include "dialogs/rewards/RewardItem1.h"
#include "events/festival/LetterItem.h"
#include "shop/boxes/BoxAnimationCtr.h"

/// Buys and opens a box with letters of the alphabet, which the player collects during a festival. The
/// player's collection shows the new letters only after the animation.
struct LetterBox {
  static constexpr int kModel = 3;  ///< id of the box in `BoxAnimationCtr`
  static void Open();
  /// Plays the animation, then shows the rewards. These are usually a few letters, but the server may send
  /// other rewards.
  static void Show(const std::vector<RewardItem1>& rewards);
};

/// The letter box in 3D: its ribbon loosens, the lid flies off, and letters fly out.
class LetterBoxModel : public BoxModel {
 public:
  FIELDS(BoxModel, camera, front, cover, ribbons, loops, ends, knot, letters)
  Maybe<Node> camera;
  Ref<Node> front;  ///< contains `letters`; becomes a child of the camera, so that the letters fly in front
                    ///< of the box
  Ref<Node> cover, knot;
  std::array<Ref<Node>, 2> ribbons, loops, ends;  ///< loops and ends of the bow
  std::array<Ref<LetterItem>, 3> letters;

  static inline std::vector<int> lettersInside{4, 5, 7};  ///< ids; for a preview of the layout: S, T, A

  void Start() override;
  void Disable() override;
  void Pose(float now) override;

 private:
  void LoosenRibbon(float now);
  void MoveLetters(float now);
  int soundsPlayed_ = 0;
};
