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
  for (const float searched : {0.1f, 3.33f, 3.5f, 3.7f, 4.1f}) {
    bool over = false;
    reveal->Search(own);
    stage.seconds(searched);
    reveal->Found(other, 500, [&] { over = true; });
    std::string last;
    float high = 0;
    for (int step = 0; step < 300 && reveal->wheel->activeSelf(); ++step) {
      for (const auto& face : reveal->faces)
        if (const float y = face->node().position().y; std::abs(y) < 53) last = face->spriteName, high = y;
      stage.steps();
    }
    EXPECT_TRUE(reveal->oppo->node().activeSelf()) << searched;
    EXPECT_EQ(last, reveal->oppo->avatar->avatarSprite->spriteName) << searched;
    EXPECT_NEAR(high, 0, 1) << "the avatar must not jump when the opponent replaces the wheel, " << searched;
    stage.seconds(6);
    EXPECT_TRUE(over);
    EXPECT_EQ(reveal->amount->text, "1,000");
    EXPECT_FALSE(reveal->oppo->flag->active()) << "the opponent has no country";
  }
}

TEST_F(DuelTest, TheRematchButtonIgnoresATapRightAfterItAppears) {
  auto* page = stage.show("menu/ResultLost")->get<ResultPage>();
  int asked = 0;
  page->onRematch = [&] { ++asked; };
  page->ShowButtons(ResultPage::Offer::Rematch);
  stage.steps();
  stage.tap("page/rematch");
  EXPECT_EQ(asked, 0);
  stage.seconds(0.3f);
  stage.tap("page/rematch");
  EXPECT_EQ(asked, 1);
}

TEST_F(DuelTest, AFoundMatchBeginsOnce) {
  static int started;
  struct Starts : PlainGame {
    void StartPlay_Online() override { ++started; }
  };
  started = 0;
  Node::create("starts").add<Starts>();
  auto& data = GameData::Instance();
  const auto found = [&] {
    data.netData.matchState = MatchState::SUCCESS;
    FoundMatch::Found();
    return started;
  };
  EXPECT_EQ(found(), 1) << "no screen shows the match, but the fee is paid: it must begin";
  FoundMatch::Start();
  EXPECT_EQ(started, 1);

  const Alive search;
  FoundMatch::ShownBy(search);
  EXPECT_EQ(found(), 1) << "the search must show the opponent first";
  FoundMatch::Start();
  FoundMatch::Start();
  EXPECT_EQ(started, 2);

  FoundMatch::ShownBy(search);
  FoundMatch::NoLongerShownBy(search);
  EXPECT_EQ(found(), 3) << "a match that is found just after the search was closed must begin";

  data.poolData.isNetVs = true;
  GameState::Instance().M_SceneState = SceneState::PLAY;
  EXPECT_EQ(found(), 3) << "a match must not begin during another match";
}

TEST_F(DuelTest, TheResultContinuesAfterEveryKindOfStep) {
  auto owner = std::make_unique<Alive>();
  int went = 0;
  const auto run = [&] { ResultSteps::Run("level-up", *owner, [&] { ++went; }); };
  run();
  EXPECT_EQ(went, 1) << "a missing step must be skipped";
  std::function<void()> later;
  ResultSteps::Add("level-up", [&](auto goOn) { later = goOn; });
  run();
  EXPECT_EQ(went, 1);
  later();
  later();
  EXPECT_EQ(went, 2);
  ResultSteps::Add("level-up", [](auto) { throw std::runtime_error("no such layout"); });
  run();
  EXPECT_EQ(went, 3) << "a broken step must be skipped";
  ResultSteps::Add("level-up", [&](auto goOn) { later = goOn; });
  run();
  owner.reset();
  later();
  EXPECT_EQ(went, 3) << "the screen is closed";
  ResultSteps::Remove("level-up");
}
}  // namespace
