#include <gtest/gtest.h>

#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"

/// A PlacedTween is described in a layout, and belongs to a group of its node.
TEST(PlacedTweens, AGroupCanPlayRepeatedly) {
  Stage stage;
  Node& box = *stage.load(R"({ "name": "box", "size": [10, 10], "components": [
      { "type": "TweenGroup" },
      { "type": "PlacedTween", "what": "Position", "from": [0, 100], "to": [0, 0], "seconds": 0.2, "ease": "Linear" },
      { "type": "PlacedTween", "what": "Alpha", "from": [0], "to": [1], "seconds": 0.3, "delay": 0.1, "ease": "Linear" },
      { "type": "PlacedTween", "what": "Alpha", "from": [1], "to": [0], "seconds": 0.2, "group": 1, "ease": "Linear" },
      { "type": "PlacedTween", "what": "Scale", "from": [1], "to": [2], "seconds": 1, "group": 2, "playOnEnable": true } ] })");
  TweenGroup& group = *box.get<TweenGroup>();
  const Widget& widget = *box.get<Widget>();
  constexpr int kShow = 0, kHide = 1;  // groups
  int shown = 0, hidden = 0;
  for (int round = 1; round <= 2; ++round) {
    group.play(kShow, /*forward=*/true, [&] { ++shown; });
    EXPECT_EQ(box.position().y, 100) << "the start values must be set before the next frame";
    EXPECT_EQ(widget.alpha(), 0);
    stage.seconds(0.25f);
    EXPECT_NEAR(widget.alpha(), 0.5f, 1e-3)
        << "0.15 s after its delay, the tween has played half of its 0.3 s";
    EXPECT_EQ(shown, round - 1);
    stage.seconds(0.15f);
    EXPECT_EQ(shown, round);
    EXPECT_EQ(box.position().y, 0);
    group.play(kHide, /*forward=*/true, [&] { ++hidden; });
    stage.seconds(0.2f);
    EXPECT_EQ(hidden, round);
    EXPECT_NEAR(widget.alpha(), 0, 1e-6);
  }
  EXPECT_EQ(box.scale().x, 2) << "the tween that plays on enable must not start again with a group";

  // `play` stops the group that is still playing. So the callback of `kShow` doesn't run. The callback of
  // `kHide` may destroy the box.
  group.play(kShow, /*forward=*/true, [&] { ++shown; });
  stage.seconds(0.1f);
  group.play(kHide, /*forward=*/true, [&] { box.destroy(); });
  stage.seconds(1);
  EXPECT_EQ(shown, 2);
}
