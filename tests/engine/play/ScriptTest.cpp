/*
 * Runs small scripts against a stage with overlapping and equally named nodes, and checks their
 * effects and error texts. A script advances by one `step` at a time, and the stage must be
 * stepped in between, because a command such as a tap isn't finished in a single step. An expected
 * error is searched for as a part of the whole text, so a case names just what matters to it: the
 * line, the path or the cause.
 */
#include "engine/play/Script.h"

#include <gtest/gtest.h>

#include "engine/play/Commands.h"
#include "engine/play/Shown.h"
#include "engine/play/Stage.h"
#include "engine/scene/Node.h"
#include "engine/ui/Controls.h"

namespace {
class ScriptTest : public testing::Test {
 protected:
  // `lid` has the position of `covered` and is larger, 90 by 90 against 50 by 50, so it takes the
  // touches there. The two nodes named `row` make that name ambiguous.
  ScriptTest() {
    addScriptCommands();
    stage.load(R"({ "name": "screen", "children": [
      { "name": "ok", "size": [100, 50], "button": true, "children": [{ "name": "caption", "label": "Fine" }] },
      { "name": "covered", "at": [200, 0], "size": [50, 50], "button": true },
      { "name": "lid", "at": [200, 0], "size": [90, 90], "touch": true },
      { "name": "row", "at": [0, 100], "size": [50, 50], "button": true, "children": [{ "name": "name", "label": "first" }] },
      { "name": "row", "at": [0, 160], "size": [50, 50], "button": true, "children": [{ "name": "name", "label": "second" }] }] })");
  }
  /// Returns the error of a script, or "" if it succeeds.
  std::string run(std::string_view text) {
    // Each call uses a new script, but the stage stays: what one script has changed, the next one
    // sees.
    Script script;
    script.loadText(text, "test.play");
    constexpr int kMaxSteps = 60 * 60;  // a minute
    for (int i = 0; i < kMaxSteps; ++i) {
      const auto result = script.step();
      if (result != Script::Result::Running) return script.error();
      stage.steps();
    }
    return "never ends";
  }
  Stage stage;
};

TEST_F(ScriptTest, AnErrorNamesItsLineAndItsCause) {
  stage.find("ok")->get<Button>()->onClick.connect(
      stage, [&] { stage.find("caption")->get<Label>()->setText("Tapped"); });
  // This script succeeds: `~` means "contains", and a node that doesn't exist counts as hidden.
  EXPECT_EQ(run("# a comment\n\nwait ok\ncheck caption text = Fine\ntap screen/ok\ncheck caption text ~ "
                "app\ncheck gone hidden\n"),
            "");
  // The caption still reads "Tapped" from the script above, which the fourth case relies on.
  const struct {
    const char *script, *error;
  } cases[] = {{"wait ok\ntap covered",
                "test.play:2: tap covered\n  stage/root/screen/covered is covered by stage/root/screen/lid"},
               {"tap okk", "is not shown; nearest:\n    stage/root/screen/ok"},
               {"tap row", "is not the only one"},
               {"check caption text = Wrong", "caption reads \"Tapped\""},
               {"check ok hidden", "ok is shown"},
               {"check row hidden", "row is shown"},
               {"jump ok", "unknown command"},
               {"type hello", "tap an input first"}};
  for (auto [script, error] : cases)
    EXPECT_NE(run(script).find(error), std::string::npos) << script << "\n" << run(script);
}

TEST_F(ScriptTest, ATapReachesItsTargetEvenIfItIsThenCovered) {
  bool tapped = false;
  stage.find("ok")->get<Button>()->onClick.connect(stage, [&] { tapped = true; });
  Script script;
  script.loadText("tap ok", "test.play");
  script.step();
  stage.find("lid")->setPosition({0, 0, 0});  // covers the button after the tap has begun
  while (script.step() == Script::Result::Running) stage.steps();
  EXPECT_TRUE(tapped);
}

TEST_F(ScriptTest, ANumberSelectsAmongNodesWithTheSameName) {
  // Counting starts at 1, so `row#2` is the second of the two rows.
  ASSERT_NE(findShown("row#2/name"), nullptr);
  EXPECT_EQ(textOf(*findShown("row#2/name")), "second");
}

TEST_F(ScriptTest, TheFirstCommandMayNameALayout) {
  Script script;
  // The layout is known after loading, before any step, and a comment may stand before `start`.
  script.loadText("# hello\nstart demo/Widgets\nwait ok\n", "test.play");
  EXPECT_EQ(script.startLayout(), "demo/Widgets");
}
}  // namespace
