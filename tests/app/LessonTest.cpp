#include <fmt/format.h>
#include <gtest/gtest.h>

#include "analytics/Flurry.h"
#include "app/AppTypes.h"
#include "app/Game.h"
#include "core/module/ModuleManager.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "engine/base/Random.h"
#include "engine/play/Commands.h"
#include "engine/play/Script.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "menu/tutorial/TutorialGroupCtr.h"

namespace {
/// The tutorial at the very first start, offline and without graphics. The tests act like a player who makes
/// mistakes, and then follows the hand on the screen.
class LessonTest : public testing::Test {
 protected:
  LessonTest() {
    GameData::Restart();
    if (!types().find("PreLoadingCtr")) addAllTypes();
    addScriptCommands();
    TutorialGroupCtr::showsInScripts = true;
    Node::create("GameMgr").add<Game>();
    GameData::Instance().netData.playOnOffline = true;
    Flurry::onEvent.AddListener(stage, [this](int code, int value) {
      if (code == Flurry::TUTORAIL_STEP) reportedSteps.push_back(value);
    });
    instantiate("scene/SS");
    stage.steps();
    GameMgr::Instance().EnterScene_Menu();
  }
  ~LessonTest() override {
    scenes().clear();
    ModuleManager::Instance().ReleaseAll();  // the next game manager creates them again
    TutorialGroupCtr::showsInScripts = Script::isPlaying = false;
  }

  void Play(std::string_view lines) {
    Script script;
    script.loadText(lines, "the player");
    auto result = Script::Result::Running;
    while (result == Script::Result::Running) {
      result = script.step();
      stage.steps();
    }
    ASSERT_EQ(result, Script::Result::Done) << script.error();
  }

  Stage stage;
  std::vector<int> reportedSteps;  ///< the tutorial steps that the game has reported
};

/// A half of the tutorial, which ends when the player pots the ball.
struct Half {
  const char* aimHand;      ///< path of the hand that shows how to aim
  const char* nextCommand;  ///< script command that continues after the pot
};
constexpr Half kHalves[] = {{"Tutorial/sweep/hand", "tap Tutorial/view"},
                            {"Tutorial/climb/hand", "tap Tutorial/prompt/start"}};

TEST_F(LessonTest, AfterAMissThePlayerCanStillPot) {
  Play("tap Tutorial/prompt/start");
  for (const auto& [aimHand, nextCommand] : kHalves) {
    Play("follow " + std::string(aimHand));
    PlaySceneCtr::Instance()->poolCtr->M_PoolTable().balls[1].SetPosition(400, -100);  // no pocket behind it
    Play("follow Tutorial/pull/hand");
    for (int i = 0; i < 60 && !stage.find(aimHand); ++i) stage.seconds(1);  // until the balls have stopped
    constexpr size_t kAimAfterMiss = 3;
    EXPECT_EQ(stage.text("Tutorial/bubble/text"), Dsp::TUTORIAL_STEP_DSP[kAimAfterMiss]);
    EXPECT_EQ(stage.find("Hud/powerEdge/power"), nullptr) << "the player could shoot before aiming";
    Play("follow " + std::string(aimHand) + "\nfollow Tutorial/pull/hand\n" + nextCommand);
  }
  // 0: welcome; 1 and 5: aim; 2 and 6: shoot; 3 and 7: aim again after the miss; 4: change the view; 8: end
  EXPECT_EQ(reportedSteps, (std::vector{0, 1, 2, 3, 2, 4, 5, 6, 7, 6, 8}));
}

TEST_F(LessonTest, TheHandLeadsToThePotAfterAnyMistake) {
  Play("tap Tutorial/prompt/start");
  for (const auto& [aimHand, nextCommand] : kHalves) {
    for (int i = 0; i < 40 && stage.find(aimHand); ++i)  // random drags, most of them in the wrong direction
      Play(fmt::format("drag Hud/table@{},{} {},{} {}", randomNumbers().range(-300, 300),
                       randomNumbers().range(-180, 180), randomNumbers().range(-20, 200),
                       randomNumbers().range(-150, 20), randomNumbers().range(0.05f, 0.8f)));
    // The hand always shows a drag of the same length, so the player may need several drags.
    for (int i = 0; i < 6 && stage.find(aimHand); ++i) Play("follow " + std::string(aimHand));
    for (const char* mistake :
         {"tap Hud/powerEdge/power", "drag Hud/powerEdge/power 0,90 0.4", "drag Hud/table 250,-90 0.3",
          "tap Hud/table@0,100", "drag Hud/table@0,-100 -300,50 0.2"})
      Play(mistake);
    Play("follow Tutorial/pull/hand\n" + std::string(nextCommand));
  }
}
}  // namespace
