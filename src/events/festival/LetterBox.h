#pragma once
#include <array>
#include <vector>

#include "dialogs/rewards/RewardItem1.h"
#include "events/festival/LetterItem.h"
#include "shop/boxes/BoxAnimationCtr.h"

/// The letter box: pays for it, opens it, and only then names the letters.
struct LetterBox {
  static constexpr int kModel = 3;  ///< of `BoxAnimationCtr`
  static void Open();
  /// Mostly a few letters; the server may put in anything else.
  static void Show(const std::vector<RewardItem1>& rewards);
};

/// The parcel of the festival's page: its ribbon loosens, the lid flies off, letters whirl out of the light.
class LetterBoxModel : public BoxModel {
 public:
  FIELDS(BoxModel, camera, front, cover, ribbons, loops, ends, knot, letters)
  Maybe<Node> camera;  ///< the letters fly before it
  Ref<Node> front, cover, knot;
  std::array<Ref<Node>, 2> ribbons, loops, ends;  ///< of the bow: its loops, and what hangs from it
  std::array<Ref<LetterItem>, 3> letters;

  static inline std::vector<int> inside{4, 5, 7};  ///< the letters that come out

  void Start() override;
  void Disable() override;
  void Pose(float now) override;

 private:
  void Loosen(float now);
  void Fly(float now);
  int sounds_ = 0;  // played so far
};
