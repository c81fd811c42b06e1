#pragma once
#include <deque>
#include <functional>
#include <string>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// The banner of the rules: each tip slides up, stays for 2 s and sinks back; the next one follows. While
/// others wait it is quicker, so that words about one shot are over before the next one.
class TipWidgetManager : public Component {
 public:
  FIELDS(Component, dsp, bg, startY, endY)
  Ref<Label> dsp;
  Ref<Sprite> bg;  ///< slides; as wide as the text
  float startY = -16, endY = 13;

  /// The same twice in a row is said once.
  void AddTip(std::string_view text);
  void Clear();
  /// What was said is over: the waiting tips go, the shown one sinks at once.
  void Settle();
  void Update(float dt) override;

 private:
  Tween Slide(float from, float to, float seconds);
  void Sink(float from, float seconds);
  std::deque<std::string> tips;
  Sequence slide_;
  float value1 = 0;
  bool isShowing = false;
};

/// Large, short words over the game: "Your turn". Equal ones that still wait are merged.
class DynamicTipWidget : public Component {
 public:
  FIELDS(Component, dsp, widget)
  Ref<Label> dsp;
  Ref<Widget> widget;  ///< what fades

  /// `flashes` 0: it fades in, rises and fades out once.
  void AddTip(std::string_view text, Color color, int flashes = 0);
  /// The pocket has been picked: its request goes at once.
  void CloseFlash(std::string_view text);
  bool Has(std::string_view text) const;
  void Clear();
  void Update(float dt) override;
  /// While this answers true, tips wait (for the pot's labels).
  std::function<bool()> busy;

 private:
  struct TipData {
    std::string text;
    Color color;
    int flashes;
  };
  void EndAnimation();
  std::deque<TipData> tips;
  TipData shown_{};
  Sequence play_;
  bool isShowing = false;
};
