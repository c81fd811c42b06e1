/*
 * Plays the menu's part of an online match on a stage whose time moves only when a test steps it:
 * the search, the reveal of the opponent, the start of the match and the result pages. There is no
 * server; the tests write `netData.matchState` and the related data themselves, and then let the
 * screens react during the next steps. GameData is shared by the whole process, so the fixture
 * restarts and loads it before each test.
 */
#include "core/CoreTypes.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/VsModeData.h"
#include "menu/MatchReveal.h"
#include "menu/MenuTypes.h"
#include "menu/ResultPage.h"
#include "menu/VSMatchGroupCtr.h"
#include "menu/tour/TourPrepareGroupCtr.h"
#include "ui/FoundMatch.h"
#include "ui/ResultSteps.h"
#include "ui/Screens.h"

namespace {
class DuelTest : public Screens {
 protected:
  DuelTest() {
    GameData::Restart();
    GameData::Load();
    // One menu type stands for the whole set: if it is already registered, both calls are skipped.
    if (!types().find("MenuPanelCtr")) {
      addCoreTypes(types());
      addMenuTypes();
    }
  }
};

TEST_F(DuelTest, TheWheelStopsAtTheOpponentsAvatar) {
  auto* reveal = stage.show("menu/Reveal")->get<MatchReveal>();
  PlayerData& own = GameData::Instance().playerData;
  PlayerData opponent;
  opponent.name = "Sofía";
  opponent.avatar_id = 6;
  constexpr int64_t kFee = 500;
  constexpr float kHalfWindow = 53;  // half the height of the wheel's window: design units
  // The wheel is in a different position after each of these times.
  for (const float searchSeconds : {0.1f, 3.33f, 3.5f, 3.7f, 4.1f}) {
    bool isFinished = false;
    reveal->Search(own);
    stage.seconds(searchSeconds);
    reveal->OnOpponentFound(opponent, kFee, [&] { isFinished = true; });
    // The last avatar in the wheel's window before the opponent replaces the wheel.
    std::string lastAvatar;
    float lastY = 0;
    constexpr int kMaxSteps = 300;
    // Each pass looks at the faces before it steps, so after the loop `lastAvatar` and `lastY`
    // describe the last step in which the wheel was still active. The limit ends the loop if the
    // wheel never stops; the check of `oppo` then reports it.
    for (int step = 0; step < kMaxSteps && reveal->wheel->activeSelf(); ++step) {
      for (const auto& face : reveal->faces)
        if (const float y = face->node().position().y; std::abs(y) < kHalfWindow) {
          lastAvatar = face->spriteName;
          lastY = y;
        }
      stage.steps();
    }
    EXPECT_TRUE(reveal->oppo->node().activeSelf()) << searchSeconds;
    EXPECT_EQ(lastAvatar, reveal->oppo->avatar->avatarSprite->spriteName) << searchSeconds;
    EXPECT_NEAR(lastY, 0, 1) << "the avatar must not jump when the opponent replaces the wheel, "
                             << searchSeconds;
    stage.seconds(6);  // until the pot is full
    EXPECT_TRUE(isFinished);
    // Two fees of 500 make 1,000.
    EXPECT_EQ(reveal->amount->text, "1,000") << "the pot must contain both fees";
    EXPECT_FALSE(reveal->oppo->flag->active()) << "the opponent has no country";
  }
}

/// A match was found, but then the player went offline, and it never began on this device.
TEST_F(DuelTest, ASearchDoesNotFindTheOpponentOfAnEarlierMatch) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(0));
  auto* search = stage.show("menu/Search")->get<VSMatchGroupCtr>();
  // This is the result left over from the earlier match. The search must not take it for its own.
  data.netData.matchState = MatchState::SUCCESS;
  search->ShowIn(/*duration=*/1);
  stage.seconds(1);
  EXPECT_TRUE(search->cancelBtn->activeSelf()) << "the search has ended without a request";
}

/// After the window was minimised, the waiting room of a tournament requests a seat again. The tournament may
/// begin in that very step, and the opponent may leave at once.
TEST_F(DuelTest, AMatchThatIsFoundDuringTheRequestBegins) {
  constexpr int k8Ball = 1, kTournament = 200;
  // The screen is shown twice. The first run counts the steps until the request is sent, which
  // sets the state to RUNNING. The second run stops one step short of that, so that the match
  // arrives just before the step that sends the request. If the request goes out in step 12, for
  // example, the second run makes 11 steps, sets the result, and then makes the 12th. The state
  // must not be RUNNING on entry, or the count would be 0.
  const auto test = [&](auto& screen, int mode, bool hasOpponentLeft) {
    auto& data = GameData::Instance();
    data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(mode));
    constexpr int kMaxSteps = 300;
    int steps = 0;
    for (screen.ShowIn(/*duration=*/0); steps < kMaxSteps; ++steps) {
      if (data.netData.matchState == MatchState::RUNNING) break;  // the request has been sent
      stage.steps();
    }
    screen.ShowIn(/*duration=*/0);
    stage.steps(steps - 1);
    data.netData.matchState = hasOpponentLeft ? MatchState::NONE : MatchState::SUCCESS;
    // An opponent who has left is known only by this flag, as the state is back to NONE.
    data.netData.outPlayWinData.isValid = hasOpponentLeft;
    stage.steps();
    EXPECT_NE(data.netData.matchState, MatchState::RUNNING) << mode << ": this request forgets the match";
    EXPECT_FALSE(screen.cancelBtn->activeSelf()) << mode;
  };
  test(*stage.show("menu/Search")->get<VSMatchGroupCtr>(), k8Ball, /*hasOpponentLeft=*/false);
  for (const bool hasOpponentLeft : {false, true})
    test(*stage.show("menu/TourWait")->get<TourPrepareGroupCtr>(), kTournament, hasOpponentLeft);
}

TEST_F(DuelTest, TheHighestPrizeFitsItsFrame) {
  GameData::Instance().poolData.SetVsModeData(VsModeData::GetVsModeDataById(9));
  auto* search = stage.show("menu/Search")->get<VSMatchGroupCtr>();
  search->ShowIn(/*duration=*/0);
  stage.seconds(1);
  // The checks below mean something only for the widest amount, so the test stops here if the mode
  // has another prize.
  ASSERT_EQ(search->prizeAmount->text, "100,000,000");
  const auto frame = search->prize->get<Widget>()->worldCorners();
  EXPECT_GT(stage.find("prize/line/word")->get<Widget>()->worldCorners().front().x, frame.front().x);
  EXPECT_LT(search->prizeAmount->worldCorners().back().x, frame.back().x);
}

TEST_F(DuelTest, TheRibbonDoesNotCoverTheNameOfTheTournament) {
  auto* page = stage.show("menu/ResultChampion")->get<ResultPage>();
  page->room->setText("Feltmoor Open");
  page->ribbonText->setText("Champion");
  stage.steps(2);
  constexpr float kUnitsInWorld = 240, kLeftEdge = -400 + 14;  // design units, in a window of 4:3
  // Only the width of the row, from the logo to the end of the name, is taken from the page. The
  // check then places it at the left edge of a 4:3 window: a row of 300 units would reach from
  // -386 to -86, and the ribbon must begin to the right of that.
  const float roomWidth = page->room->worldCorners().back().x - page->logo->worldCorners().front().x;
  const auto* ribbon = page->node().find("page/win/ribbon")->get<Widget>();
  EXPECT_LT(kLeftEdge + roomWidth * kUnitsInWorld, ribbon->worldCorners().front().x * kUnitsInWorld);
}

TEST_F(DuelTest, ALongNameStaysOnOneLine) {
  const auto check = [&](const char* layout, const std::string& players) {
    const Node* page = stage.show(layout);
    for (const char* player : {"self", "oppo"}) {
      auto* name = page->find(players + player + "/plate/name")->get<Label>();
      name->setText("HUMMINGBIRD MO");
      // `textSize` is multiplied by the scale to get the width as drawn, which must fit the
      // label's own width.
      EXPECT_LE(name->textSize().x * name->textScale(), name->size.x) << layout << ' ' << player;
    }
  };
  check("menu/Reveal", "");
  check("menu/Result", "page/players/");
  check("menu/ResultLost", "page/players/");
}

TEST_F(DuelTest, TheRematchButtonIgnoresATapRightAfterItAppears) {
  auto* page = stage.show("menu/ResultLost")->get<ResultPage>();
  int requestCount = 0;
  page->onRematch = [&] { ++requestCount; };
  page->ShowButtons(ResultPage::Buttons::Rematch);
  stage.steps();
  stage.tap("page/rematch");
  EXPECT_EQ(requestCount, 0);
  stage.seconds(0.3f);  // see `Panel::ignorePressesBriefly`
  stage.tap("page/rematch");
  EXPECT_EQ(requestCount, 1);
}

TEST_F(DuelTest, AFoundMatchBeginsOnce) {
  // This is static because the member function of a local class can't use the test's ordinary
  // local variables. It therefore keeps its value if the test is repeated in one process, and is
  // set to 0 below.
  static int startCount;
  struct CountingGame : PlainGame {
    void StartPlay_Online() override { ++startCount; }
  };
  startCount = 0;
  Node::create("countingGame").add<CountingGame>();
  auto& data = GameData::Instance();
  // Finds a match, and returns how many matches have started so far.
  const auto startsAfterFoundMatch = [&] {
    data.netData.matchState = MatchState::SUCCESS;
    FoundMatch::OnMatchFound();
    return startCount;
  };
  EXPECT_EQ(startsAfterFoundMatch(), 1) << "no screen shows the match, but the fee is paid: it must begin";
  FoundMatch::Start();
  EXPECT_EQ(startCount, 1);

  const Alive search;  // stands for the screen that searches for an opponent
  FoundMatch::SetScreen(search);
  EXPECT_EQ(startsAfterFoundMatch(), 1) << "the search must show the opponent first";
  FoundMatch::Start();
  // The second call must do nothing: the count goes from 1 to 2, not to 3.
  FoundMatch::Start();
  EXPECT_EQ(startCount, 2);

  FoundMatch::SetScreen(search);
  FoundMatch::ClearScreen(search);
  EXPECT_EQ(startsAfterFoundMatch(), 3)
      << "a match that is found just after the search was closed must begin";

  data.poolData.isNetVs = true;
  GameState::Instance().M_SceneState = SceneState::PLAY;
  EXPECT_EQ(startsAfterFoundMatch(), 3) << "a match must not begin during another match";
}

TEST_F(DuelTest, TheResultContinuesEvenIfAStepIsMissingOrFails) {
  // The owner is on the heap so that the test can destroy it while a step is still waiting.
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
  EXPECT_EQ(doneCount, 2) << "a step that finishes twice must count once";
  // Adding a step under the same name replaces the earlier one, so `run` meets one step at a time.
  ResultSteps::Add("level-up", [](auto) { throw std::runtime_error("no such layout"); });
  run();
  EXPECT_EQ(doneCount, 3) << "a broken step must be skipped";
  ResultSteps::Add("level-up", [&](auto onDone) { finishStep = onDone; });
  run();
  owner.reset();
  // The callback kept in `finishStep` outlives the owner, so calling it now must neither fail nor
  // raise the count.
  finishStep();
  EXPECT_EQ(doneCount, 3) << "after the screen has closed, nothing may follow";
  // The registered step refers to local variables of this test, so it must not stay registered
  // after the test returns.
  ResultSteps::Remove("level-up");
}
}  // namespace
