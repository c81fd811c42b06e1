#pragma once
#include <array>
#include <functional>
#include <vector>

#include "events/festival/LetterItem.h"

/// The letter box: pays for it, opens it, and only then names the letters.
struct LetterBox {
  static void Open();
};

/// The parcel in 3D, over everything: its ribbon loosens, the lid flies off, letters whirl out of the light.
class LetterBoxCtr : public Component {
 public:
  FIELDS(Component, veil, parcel, lid, ribbons, loops, ends, knot, inside, light, rays, flash, sparks,
         letters)
  ACTIONS(Component, OnSkip)
  Ref<Sprite> veil, light, rays, flash;
  Ref<Node> parcel, lid, knot, inside, sparks;
  std::array<Ref<Node>, 2> ribbons, loops, ends;  ///< of the bow: its loops, and what hangs from it
  std::array<Ref<LetterItem>, 3> letters;

  /// `over` runs in the flash that ends it. Without an interface at once.
  static void Play(const std::vector<int>& letters, std::function<void()> over);

  void Update(float dt) override;
  void OnSkip();

 private:
  /// How far what lasts from one moment to another has come, 0 to 1.
  float Part(float from, float to) const;
  void MoveParcel();
  void MoveLetters();

  size_t count_ = 0;  // letters
  float time_ = 0;
  int sounds_ = 0;  // played so far
  std::function<void()> over_;
};
