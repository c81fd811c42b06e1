#include "core/CoreTypes.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "engine/io/Files.h"
#include "menu/MatchReveal.h"
#include "menu/MenuTypes.h"
#include "menu/ResultPage.h"
#include "support/Folder.h"
#include "ui/FoundMatch.h"
#include "ui/ResultSteps.h"
#include "ui/Screens.h"

namespace {
class DuelTest : public Screens {
 protected:
  DuelTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    if (!types().find("MenuPanelCtr")) {
      addCoreTypes(types());
      addMenuTypes();
    }
  }
  Folder folder;
};

TEST_F(DuelTest, TheWheelStopsAtTheOpponentsAvatar) {
  auto* reveal = stage.show("menu/Reveal")->get<MatchReveal>();
  PlayerData& own = GameData::Instance().playerData;
  PlayerData other;
  other.name = "Sofía";
  other.avatar_id = 6;
  for (const float searchSeconds : {0.1f, 3.33f, 3.5f, 3.7f, 4.1f}) {
    bool isFinished = false;
    reveal->Search(own);
    stage.seconds(searchSeconds);
    reveal->OnOpponentFound(other, 500, [&] { isFinished = true; });
    // The last avatar in the wheel's window before the opponent replaces the wheel.
    std::string lastAvatar;
    float lastY = 0;
    for (int step = 0; step < 300 && reveal->wheel->activeSelf(); ++step) {
      for (const auto& face : reveal->faces)
        if (const float y = face->node().position().y; std::abs(y) < 53)
          lastAvatar = face->spriteName, lastY = y;
      stage.steps();
    }
    EXPECT_TRUE(reveal->oppo->node().activeSelf()) << searchSeconds;
    EXPECT_EQ(lastAvatar, reveal->oppo->avatar->avatarSprite->spriteName) << searchSeconds;
    EXPECT_NEAR(lastY, 0, 1) << "the avatar must not jump when the opponent replaces the wheel, "
                             << searchSeconds;
    stage.seconds(6);
    EXPECT_TRUE(isFinished);
    EXPECT_EQ(reveal->amount->text, "1,000");
    EXPECT_FALSE(reveal->oppo->flag->active()) << "the opponent has no country";
  }
}

TEST_F(DuelTest, TheRematchButtonIgnoresATapRightAfterItAppears) {
  auto* page = stage.show("menu/ResultLost")->get<ResultPage>();
  int requestCount = 0;
  page->onRematch = [&] { ++requestCount; };
  page->ShowButtons(ResultPage::Buttons::Rematch);
  stage.steps();
  stage.tap("page/rematch");
  EXPECT_EQ(requestCount, 0);
  stage.seconds(0.3f);  // see `Panel::startOpening`
  stage.tap("page/rematch");
  EXPECT_EQ(requestCount, 1);
}

TEST_F(DuelTest, AFoundMatchBeginsOnce) {
  static int started;
  struct CountingGame : PlainGame {
    void StartPlay_Online() override { ++started; }
  };
  started = 0;
  Node::create("starts").add<CountingGame>();
  auto& data = GameData::Instance();
  const auto found = [&] {
    data.netData.matchState = MatchState::SUCCESS;
    FoundMatch::OnMatchFound();
    return started;
  };
  EXPECT_EQ(found(), 1) << "no screen shows the match, but the fee is paid: it must begin";
  FoundMatch::Start();
  EXPECT_EQ(started, 1);

  const Alive search;  // stands for the screen that searches for an opponent
  FoundMatch::SetScreen(search);
  EXPECT_EQ(found(), 1) << "the search must show the opponent first";
  FoundMatch::Start();
  FoundMatch::Start();
  EXPECT_EQ(started, 2);

  FoundMatch::SetScreen(search);
  FoundMatch::ClearScreen(search);
  EXPECT_EQ(found(), 3) << "a match that is found just after the search was closed must begin";

  data.poolData.isNetVs = true;
  GameState::Instance().M_SceneState = SceneState::PLAY;
  EXPECT_EQ(found(), 3) << "a match must not begin during another match";
}

TEST_F(DuelTest, TheResultContinuesAfterEveryKindOfStep) {
  auto owner = std::make_unique<Alive>();
  int doneCount = 0;
  const auto run = [&] { ResultSteps::Run("level-up", *owner, [&] { ++doneCount; }); };
  run();
  EXPECT_EQ(doneCount, 1) << "a missing step must be skipped";
  std::function<void()> finishStep;
  ResultSteps::Add("level-up", [&](auto onDone) { finishStep = onDone; });
  run();
  EXPECT_EQ(doneCount, 1);
  finishStep();
  finishStep();
  EXPECT_EQ(doneCount, 2);
  ResultSteps::Add("level-up", [](auto) { throw std::runtime_error("no such layout"); });
  run();
  EXPECT_EQ(doneCount, 3) << "a broken step must be skipped";
  ResultSteps::Add("level-up", [&](auto onDone) { finishStep = onDone; });
  run();
  owner.reset();
  finishStep();
  EXPECT_EQ(doneCount, 3) << "the screen is closed";
  ResultSteps::Remove("level-up");
}
}  // namespace
