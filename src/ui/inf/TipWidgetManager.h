#pragma once
#include <deque>
#include <functional>
#include <string>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// The banner for rule tips. Each tip slides up, stays for 2 s and slides back, then the next one follows.
/// While other tips are waiting this is faster, so that the tips about one shot are over before the next
/// shot.
class TipWidgetManager : public Component {
 public:
  FIELDS(Component, dsp, bg, startY, endY)
  Ref<Label> dsp;
  Ref<Sprite> bg;  ///< slides up and down; as wide as the text
  float startY = -16, endY = 13;

  /// Adds a tip, unless it has the same text as the tip before.
  void AddTip(std::string_view text);
  void Clear();
  /// Call when the tips no longer matter: removes the waiting tips and slides the visible tip back at once.
  void DismissAll();
  void Update(float dt) override;

 private:
  Tween Slide(float from, float to, float seconds);  ///< moves the banner, see `value1`
  void SlideBack(float from, float seconds);
  std::deque<std::string> tips;
  Sequence slide_;
  float value1 = 0;  // position of the banner, 0: `startY`, 1: `endY`
  bool isShowing = false;
};

/// Shows large, short texts over the game: "Your turn". A text that is already waiting is not added again.
class DynamicTipWidget : public Component {
 public:
  FIELDS(Component, dsp, widget)
  Ref<Label> dsp;
  Ref<Widget> widget;  ///< what fades

  /// `flashes`: how often the text flashes. 0: it fades in, grows, and fades out once.
  void AddTip(std::string_view text, Color color, int flashes = 0);
  /// Removes a text at once, such as the request to choose a pocket.
  void RemoveTip(std::string_view text);
  bool HasTip(std::string_view text) const;
  void Clear();
  void Update(float dt) override;
  /// Tips wait while this returns true, for example while the match praises a shot.
  std::function<bool()> mustWait;

 private:
  struct TipData {
    std::string text;
    Color color;
    int flashes;
  };
  void EndAnimation();
  std::deque<TipData> tips;
  TipData shown_{};
  Sequence animation_;
  bool isShowing = false;
};
