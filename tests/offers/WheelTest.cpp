#include "offers/wheel/WheelTurn.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "core/CoreTypes.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/tables/offers/SlotData.h"
#include "dialogs/DialogTypes.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"
#include "net/NetMgr.h"
#include "offers/OfferTypes.h"
#include "offers/wheel/Slot3dCtr.h"
#include "offers/wheel/SlotCtr.h"
#include "offers/wheel/SlotItemEx.h"
#include "proto/wheels.h"
#include "ui/Screens.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

constexpr float kStep = 1 / 60.0f;

/// Turns until the prize would be given; the answer comes after so many seconds. Returns how long it took.
float Play(WheelTurn& turn, int row, float inside, float answer) {
  turn.Start();
  float time = 0;
  for (; time < 30; time += kStep) {
    if (turn.IsWaiting() && time >= answer) turn.SetPrize(row, inside);
    if (turn.Step(kStep)) return time;
  }
  return time;
}

TEST(WheelTurn, StopsOnThePrizeWhereverItStandsAndHoweverManyFieldsThereAre) {
  for (const int rows : {1, 6, 10, 20, 33}) {
    WheelTurn turn;
    turn.rows = rows;
    for (int row = 0; row < rows; ++row)
      for (const float inside : {-1.0f, 0.3f, 1.0f}) {
        Play(turn, row, inside, 1);
        EXPECT_EQ(turn.Row(), row) << rows << " rows, " << inside;
      }
  }
}

TEST(WheelTurn, WaitsForTheAnswerAndForItsOwnSpeed) {
  const struct {
    float answer, least, most;
  } cases[] = {
      {0, 8, 8.8f}, {3.9f, 8, 8.8f}, {5, 9, 9.8f}};  // 4 s at least, then 3 to 3.6 of braking, 1 of rest
  for (const auto& [answer, least, most] : cases) {
    WheelTurn turn;
    const float took = Play(turn, 7, 0, answer);
    EXPECT_GT(took, least - 0.1f) << answer;
    EXPECT_LT(took, most) << answer;
  }
}

/// As the game's own wheel brakes: whoever tunes its curve hears here what became of the ticks.
TEST(WheelTurn, EachFieldTicksOnceAndTheLastOnesHoldTheirBreath) {
  const auto layout = nlohmann::json::parse(readFile(assetRoot() + "/layouts/offers/Wheel.json").value(),
                                            nullptr, true, true);
  WheelTurn turn;
  for (const auto& component : layout["components"])
    for (const auto& point : component.value("animCurve", nlohmann::json::array()))
      turn.brake.points.emplace_back(point[0], point[1]);
  ASSERT_FALSE(turn.brake.points.empty());

  for (int row = 0; row < turn.rows; ++row)
    for (const float inside : {-1.0f, 0.0f, 1.0f}) {
      turn.Start();
      turn.SetPrize(row, inside);
      std::vector<float> ticks;
      int field = turn.Field(turn.Angle());
      for (float time = 0; !turn.Step(kStep); time += kStep) {
        const int now = turn.Field(turn.Angle());
        if (now == field) continue;
        ASSERT_EQ(now, (field + 1) % turn.rows) << "one was passed in silence, or it turned back";
        field = now;
        ticks.push_back(time);
      }
      ASSERT_GT(ticks.size(), 100u);
      const auto gap = [&ticks](size_t fromEnd) {
        return ticks[ticks.size() - fromEnd] - ticks[ticks.size() - fromEnd - 1];
      };
      for (size_t i = 1; i < 6; ++i) EXPECT_GT(gap(i) + kStep / 2, gap(i + 1)) << row << ", " << inside;
      EXPECT_GT(gap(1), 0.25f);
      EXPECT_LT(gap(1), 1);
    }
}

TEST(WheelTurn, ThePrizeIsFixedOnceItBrakes) {
  WheelTurn turn;
  turn.Start();
  turn.SetPrize(3, 0);
  while (turn.Now() != WheelTurn::Phase::Brakes) turn.Step(kStep);
  turn.SetPrize(12, 0);
  while (!turn.Step(kStep)) {
  }
  EXPECT_EQ(turn.Row(), 3);
}

TEST_F(Screens, AWheelTurnsWithTheFieldsThatALoginHasBrought) {
  if (!types().find("DlgQueue")) {
    if (!types().find("ScreenAdaptor")) addCoreTypes(types());
    addDialogTypes();
    addOfferTypes();
  }
  const auto fields = [](int count) { SlotData::Datas().Replace(std::vector<SlotData>(size_t(count))); };
  fields(20);
  auto* wheel = stage.show("offers/Wheel")->get<Slot3dCtr>();
  wheel->spinType = Var::SPIN_TYPE_FREE;
  wheel->Show();
  fields(12);
  wheel->Spin();
  stage.steps();
  EXPECT_EQ(wheel->wheel->allBelow<SlotItemEx>().size(), 12u);
  fields(16);
  wheel->SetPrize(15);
  stage.seconds(20);
  EXPECT_EQ(&wheel->Pointing(), SlotData::Datas().At(15)) << "it came with the turn";
  fields(0);
  wheel->Spin();
  stage.seconds(wheel->overTime + 1);
  EXPECT_FALSE(wheel->IsSpinning()) << "without fields it has to stop, too";
}

/// The whole screen, opened in the menu.
class WheelScreen : public Screens {
 protected:
  SlotCtr& Open(int freeSpins) {
    if (!types().find("DlgQueue")) {
      if (!types().find("ScreenAdaptor")) addCoreTypes(types());
      addDialogTypes();
      addOfferTypes();
    }
    GameData::Restart();
    GameData::Instance().assetData.freeSpinTimes = freeSpins;
    GameData::Instance().playerData.gem = 100;
    LoadDialogs();
    SlotCtr::Show();
    stage.seconds(1);
    return *DlgPanelCtr::Instance()->loaded<Slot3dUICtr>()->node().get<SlotCtr>();
  }
};

TEST_F(WheelScreen, AMatchThatBeginsBeforeThePrizeIsToldLeavesItToTheMenu) {
  SlotCtr& wheels = Open(5);
  wheels.Spin();
  stage.steps();
  EXPECT_FALSE(wheels.slotUICtr->closeBtn->enabledLook()) << "nobody can leave now, and it shows";
  CCSpinResponse answer;
  answer.mutable_item()->set_num(100);
  NetMessage message;
  message.api = CodeOf<CCSpinResponse>;
  message.content = answer.SerializeAsString();
  NetMgr::Instance().messages.Handle(message);
  int steps = 0;
  while (wheels.IsSpinning() && ++steps < 2000) stage.steps();
  EXPECT_FALSE(DlgQueue::IsBusy());
  stage.seconds(0.2f);
  EXPECT_FALSE(DlgPanelCtr::Instance()->visible<RewardDlgCtr>());
  UIMgr2D::Instance().HideAllViews();
  EXPECT_TRUE(DlgQueue::IsBusy());
}

TEST_F(WheelScreen, TheSpinThatComesAfterTheLastFreeOneIsNotPressedByMistake) {
  SlotCtr& wheels = Open(1);
  GameData::Instance().assetData.freeSpinTimes = 0;
  EXPECT_TRUE(stage.tap("PrizeWheel/Content/panel/spin"));  // none is left: the next wheel comes
  EXPECT_FALSE(stage.tap("PrizeWheel/Content/panel/spin"));
  EXPECT_FALSE(wheels.IsSpinning());
  stage.seconds(0.4f);
  EXPECT_TRUE(stage.tap("PrizeWheel/Content/panel/spin"));
  EXPECT_TRUE(wheels.IsSpinning());
}

TEST(SlotItemEx, OnlyCoinsLookLikeCoins) {
  Stage stage;
  constexpr int kNewToUs = 9999;
  const std::pair<int, const char*> cases[] = {{Var::ITEM_TYPE_COIN, "kit:coin"},
                                               {Var::ITEM_TYPE_PLAY_SPIN, "S_Freeslot"},
                                               {Var::ITEM_TYPE_FESTIVAL_SPIN, "S_Freeslot"},
                                               {kNewToUs, ""}};
  for (const auto& [type, picture] : cases) {
    Node& node = Node::create("field");
    SlotItemEx& field = node.add<SlotItemEx>();
    field.itemFgSprite = &node.add<Sprite>();
    field.numLabel = &node.add<Label>();
    field.itemFgSprite->setSprite("kit:coin");  // as its layout has it
    SlotData row;
    row.m_Type = type;
    field.UpdateUI(row);
    EXPECT_EQ(field.itemFgSprite->spriteName, picture) << type;
  }
}

}  // namespace
