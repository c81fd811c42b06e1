/*
 * Tests the prize wheel on three levels: the bare motion of `WheelTurn`, the wheel built from its
 * layout, and the whole screen with its dialogs. A turn begins with `Start`, runs on until
 * `SetPrize` brings the answer, brakes onto the prize's field and pauses, and `Step` returns true
 * when the prize is due. The motion tests advance in fixed steps of 1/60 s, so their results don't
 * depend on real time. The other tests let a stage advance the time and also check what happens if
 * the table, the free spins or the open views change in between.
 */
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

constexpr float kStep = 1 / 60.0f;  // seconds

/// Registers the classes in the wheel's layouts, if no earlier test has done it.
void RegisterTypes() {
  if (!types().find("DlgQueue")) {
    // The core types may already be registered without the dialogs, so they are checked on their
    // own.
    if (!types().find("ScreenAdaptor")) addCoreTypes(types());
    addDialogTypes();
    addOfferTypes();
  }
}

/// Turns the wheel until it gives the prize, and returns how many seconds that took. `answerAfter`: seconds
/// until the server's answer arrives.
float Play(WheelTurn& turn, int row, float offset, float answerAfter) {
  turn.Start();
  float time = 0;
  // The limit of 30 s ends the loop even if the wheel never stops. The result is then far above
  // the longest time that the tests accept.
  for (; time < 30; time += kStep) {
    // The answer is given before the step, so with `answerAfter` 0 it is there before the wheel
    // has moved.
    if (turn.IsWaiting() && time >= answerAfter) turn.SetPrize(row, offset);
    // The last step isn't counted in `time`, so the result is 1/60 s short.
    if (turn.Step(kStep)) return time;
  }
  return time;
}

TEST(WheelTurn, StopsOnThePrizeForAnyNumberOfFields) {
  // A single field is the smallest wheel, and 33 doesn't divide 360 degrees evenly. The same
  // `turn` is used for all prizes of a wheel, so `Start` must also work after a finished turn.
  for (const int rows : {1, 6, 10, 20, 33}) {
    WheelTurn turn;
    turn.rows = rows;
    for (int row = 0; row < rows; ++row)
      for (const float offset : {-1.0f, 0.3f, 1.0f}) {
        // The offsets -1 and 1 are the ends of the range within a field. Even there, the wheel
        // must not stop on the neighbour.
        Play(turn, row, offset, 1);
        EXPECT_EQ(turn.PointedRow(), row) << rows << " rows, offset " << offset;
      }
  }
}

TEST(WheelTurn, WaitsForTheAnswerAndForItsMinimumTime) {
  const struct {
    float answerAfter, minSeconds, maxSeconds;
  } cases[] = {{0, 8, 8.8f},
               {3.9f, 8, 8.8f},
               {5, 9, 9.8f}};  // the wheel turns for 4 s or more, brakes for 3 to 3.6 s, and pauses for 1 s
  // An answer after 0 or 3.9 s changes nothing, as the wheel turns for 4 s anyway: 4 + 3 + 1 = 8 s
  // at least and 4 + 3.6 + 1 = 8.6 s at most. An answer after 5 s moves both limits by one second.
  for (const auto& [answerAfter, minSeconds, maxSeconds] : cases) {
    WheelTurn turn;
    const float seconds = Play(turn, 7, 0, answerAfter);
    // The 0.1 s of tolerance covers the fixed steps, including the one that `Play` leaves out.
    EXPECT_GT(seconds, minSeconds - 0.1f) << answerAfter;
    EXPECT_LT(seconds, maxSeconds) << answerAfter;
  }
}

/// Uses the brake curve of the game's wheel, so that a new curve can't spoil the ticks unnoticed.
TEST(WheelTurn, EachFieldTicksOnceAndTheLastTicksSlowDown) {
  const auto layout = nlohmann::json::parse(readFile(assetRoot() + "/layouts/offers/Wheel.json").value(),
                                            nullptr, /*allow_exceptions=*/true, /*ignore_comments=*/true);
  WheelTurn turn;
  // Components without a curve give an empty array and add nothing, so the test needn't know which
  // component holds it.
  for (const auto& component : layout["components"])
    for (const auto& point : component.value("animCurve", nlohmann::json::array()))
      turn.brake.points.emplace_back(point[0], point[1]);
  // Without this check, a renamed or moved curve would leave the brake empty, and the test would
  // no longer examine the game's wheel.
  ASSERT_FALSE(turn.brake.points.empty());

  for (int row = 0; row < turn.rows; ++row)
    for (const float offset : {-1.0f, 0.0f, 1.0f}) {
      turn.Start();
      // The prize is known from the start, so the wheel brakes as early as it can.
      turn.SetPrize(row, offset);
      std::vector<float> ticks;
      int field = turn.FieldAt(turn.Angle());
      for (float time = 0; !turn.Step(kStep); time += kStep) {
        // The field is compared after each step, so a step may cross one border at most. The
        // modulo allows the change from the last field to the first.
        const int now = turn.FieldAt(turn.Angle());
        if (now == field) continue;
        ASSERT_EQ(now, (field + 1) % turn.rows)
            << "a field has passed without a tick, or the wheel has turned back";
        field = now;
        ticks.push_back(time);
      }
      // The gaps below reach back to the seventh tick from the end, so a short list would be read
      // out of range. More than 100 ticks also prove that the wheel has really turned for a while.
      ASSERT_GT(ticks.size(), 100u);
      /// Returns the seconds between two ticks. `fromEnd` 1: the last two.
      const auto gap = [&ticks](size_t fromEnd) {
        return ticks[ticks.size() - fromEnd] - ticks[ticks.size() - fromEnd - 1];
      };
      // Ticks are only known to a whole step, so two gaps may come out equal. Half a step of
      // tolerance accepts that, but not a later gap that is one step shorter.
      for (size_t i = 1; i < 6; ++i) EXPECT_GT(gap(i) + kStep / 2, gap(i + 1)) << row << ", " << offset;
      EXPECT_GT(gap(1), 0.25f);
      EXPECT_LT(gap(1), 1);
    }
}

TEST(WheelTurn, ThePrizeIsFixedOnceTheWheelBrakes) {
  WheelTurn turn;
  turn.Start();
  turn.SetPrize(3, 0);
  while (turn.CurrentPhase() != WheelTurn::Phase::Braking) turn.Step(kStep);
  // The braking is already aimed at field 3, so a second answer must not change the target any
  // more.
  turn.SetPrize(12, 0);
  while (!turn.Step(kStep)) {
  }
  EXPECT_EQ(turn.PointedRow(), 3);
}

TEST_F(Screens, AWheelTurnsWithTheFieldsOfANewTable) {
  RegisterTypes();
  // The rows have default values, because only their number and their addresses matter here.
  const auto setFieldCount = [](int count) {
    SlotData::Datas().Replace(std::vector<SlotData>(size_t(count)));
  };
  setFieldCount(20);
  auto* wheel = stage.show("offers/Wheel")->get<Slot3dCtr>();
  wheel->spinType = Var::SPIN_TYPE_FREE;
  wheel->Show();
  // The wheel was built with 20 fields. `Spin` must rebuild it for the new table before it turns.
  setFieldCount(12);
  wheel->Spin();
  stage.steps();
  EXPECT_EQ(wheel->wheel->allBelow<SlotItemEx>().size(), 12u);
  // The table changes again while the wheel turns. Row 15 is the last of the 16 new rows and
  // doesn't exist among the 12 on the wheel.
  setFieldCount(16);
  wheel->SetPrize(15);
  stage.seconds(20);
  // Compares addresses, not contents: the rows are all alike, and a row of an old table must not
  // count.
  EXPECT_EQ(&wheel->PointedRow(), SlotData::Datas().At(15))
      << "the wheel must stop on a field of the newest table";
  // With no fields there is no row to stop on, and no prize is set either. The wheel has to give
  // up by itself after `overTime`.
  setFieldCount(0);
  wheel->Spin();
  stage.seconds(wheel->overTime + 1);
  EXPECT_FALSE(wheel->IsSpinning()) << "a wheel without fields must stop, too";
}

TEST_F(Screens, TheLampsFlashAtTheirNormalSpeedAfterAFastTurn) {
  RegisterTypes();
  SlotLightCtr& lamps = *stage.show("offers/Wheel")->get<Slot3dCtr>()->lamps;
  const Widget& light = *lamps.node().find("BigLight0/on")->get<Widget>();
  const Widget& nextLight = *lamps.node().find("BigLight1/on")->get<Widget>();
  lamps.RunFaster(4);
  stage.seconds(1);
  lamps.Sparkling();
  // If the faster speed were kept, the first flash would already be over at this moment. Taking
  // the darker of two neighbours demands that both are lit.
  stage.seconds(0.9f * SlotLightCtr::sparklingInterval);
  EXPECT_GT(std::min(light.alpha(), nextLight.alpha()), 0.9f) << "the first flash";
  // This is 1.5 intervals after the start, in the dark half of the second one. Taking the brighter
  // lamp demands that both are off.
  stage.seconds(0.6f * SlotLightCtr::sparklingInterval);
  EXPECT_LT(std::max(light.alpha(), nextLight.alpha()), 0.1f) << "the break after the first flash";
}

/// The whole screen of the wheel, opened in the menu.
class WheelScreen : public Screens {
 protected:
  // Opens the screen with the given number of free spins. The values are set after `Restart`, so
  // that it can't discard them, and before `Show`, so that the screen starts with them.
  SlotCtr& Open(int freeSpins) {
    RegisterTypes();
    GameData::Restart();
    GameData::Instance().assetData.freeSpinTimes = freeSpins;
    GameData::Instance().playerData.gem = 100;
    LoadDialogs();
    SlotCtr::Show();
    stage.seconds(1);
    return *DlgPanelCtr::Instance()->getIfLoaded<Slot3dUICtr>()->node().get<SlotCtr>();
  }
};

TEST_F(WheelScreen, IfAMatchBeginsBeforeThePrizeIsShownTheMenuShowsItLater) {
  SlotCtr& wheels = Open(5);
  wheels.Spin();
  stage.steps();
  EXPECT_FALSE(wheels.slotUICtr->closeBtn->isClickable())
      << "the close button must look disabled while the wheel turns";
  CCSpinResponse answer;
  answer.mutable_item()->set_num(100);
  NetMessage message;
  // The message is built as the raw bytes that the network delivers, so decoding and dispatch by
  // the message's code are tested as well.
  message.api = CodeOf<CCSpinResponse>;
  message.content = answer.SerializeAsString();
  NetMgr::Instance().messages.Handle(message);
  // Stepping singly finds the moment when the wheel stops. The check 0.2 s later then falls into
  // the 0.4 s in which the image moves. The limit keeps a wheel that never stops from blocking the
  // test.
  int steps = 0;
  while (wheels.IsSpinning() && ++steps < 2000) stage.steps();
  EXPECT_FALSE(DlgQueue::IsBusy());
  stage.seconds(0.2f);  // the prize's image moves for 0.4 s before the dialog opens
  EXPECT_FALSE(DlgPanelCtr::Instance()->isVisible<RewardDlgCtr>());
  // The views close before the dialog could open, so the prize must be handed to the queue instead
  // of being lost.
  UIMgr2D::Instance().HideAllViews();  // as when a match begins
  EXPECT_TRUE(DlgQueue::IsBusy()) << "the prize must wait in the queue of the menu's dialogs";
}

TEST_F(WheelScreen, ADoubleClickAfterTheLastFreeSpinDoesNotStartThePaidWheel) {
  SlotCtr& wheels = Open(1);
  // The screen was opened with one free spin and still shows that wheel, as it does right after
  // the spin has been used.
  GameData::Instance().assetData.freeSpinTimes = 0;         // the last free spin was played
  EXPECT_TRUE(stage.tap("PrizeWheel/Content/panel/spin"));  // no free spin is left: the next wheel appears
  // The second press of the double click hits the same button, which now belongs to the next
  // wheel. It must be ignored, or it would start that wheel.
  EXPECT_FALSE(stage.tap("PrizeWheel/Content/panel/spin"));
  EXPECT_FALSE(wheels.IsSpinning());
  stage.seconds(0.4f);  // after the change to another wheel, the screen ignores presses for 0.3 s
  EXPECT_TRUE(stage.tap("PrizeWheel/Content/panel/spin"));
  EXPECT_TRUE(wheels.IsSpinning());
}

TEST(SlotItemEx, OnlyCoinsLookLikeCoins) {
  Stage stage;
  constexpr int kUnknownType = 9999;
  const std::pair<int, const char*> cases[] = {{Var::ITEM_TYPE_COIN, "kit:coin"},
                                               {Var::ITEM_TYPE_PLAY_SPIN, "S_Freeslot"},
                                               {Var::ITEM_TYPE_FESTIVAL_SPIN, "S_Freeslot"},
                                               {kUnknownType, ""}};
  for (const auto& [type, spriteName] : cases) {
    Node& node = Node::create("field");
    SlotItemEx& field = node.add<SlotItemEx>();
    field.itemFgSprite = &node.add<Sprite>();
    field.numLabel = &node.add<Label>();
    // Starting with the coin makes the unknown type meaningful: `UpdateUI` must clear the picture,
    // as a field that is left unchanged would promise coins.
    field.itemFgSprite->setSprite("kit:coin");  // as in its layout
    SlotData row;
    row.m_Type = type;
    field.UpdateUI(row);
    EXPECT_EQ(field.itemFgSprite->spriteName, spriteName) << type;
  }
}

}  // namespace
