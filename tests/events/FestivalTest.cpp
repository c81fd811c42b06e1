#include <gtest/gtest.h>

#include "core/time/TimeUtil.h"
#include "data/GameData.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "proto/poolproto.h"

namespace {
class FestivalScreens : public testing::Test {
 protected:
  FestivalScreens() {
    GameData::Restart();
    GameData::Load();
  }
  static void Say(int64_t end, int64_t exchangeEnd, const std::vector<std::pair<int, int>>& letters = {}) {
    CCGetActivityResponse list;
    auto& item = *list.add_activity_items();
    item.set_activity_id(FestivalModel::kActivity);
    item.set_end_time(TimeUtil::CurrentTimeMills_Server() + end);
    item.set_exchange_end_time(TimeUtil::CurrentTimeMills_Server() + exchangeEnd);
    for (const auto& [id, num] : letters) {
      auto& letter = *item.mutable_goods()->add_items();
      letter.set_type(Var::FESTIVAL_ITEM_TYPE_ALPHABET);
      letter.set_id(id);
      letter.set_num(num);
    }
    FestivalModel::State().Apply(list);
  }
};

TEST_F(FestivalScreens, ALetterThatIsNeededTwiceHasToBeThereTwice) {
  // All of CHRISTMAS but A and an S
  Say(1000, 2000, {{4, 1}, {0, 1}, {1, 1}, {2, 1}, {3, 1}, {5, 1}, {6, 1}});
  const auto& bells = *ActivityExchangeData::GetDataById(FestivalModel::kGreatPrize);
  const auto word = FestivalModel::WordOf(bells);
  ASSERT_EQ(word.size(), 9);
  EXPECT_EQ(FestivalModel::Has(word), (std::vector<bool>{1, 1, 1, 1, 1, 1, 1, 0, 0}))
      << "the first S is there";
  EXPECT_EQ(FestivalModel::Lacks(bells), (FestivalModel::Word{7, 4})) << "also one that was never named";
  FestivalModel::sealed = {0};
  EXPECT_EQ(FestivalModel::Lacks(bells), (FestivalModel::Word{0, 7, 4}))
      << "what the box still holds is no news";
  FestivalModel::Unseal();
}

TEST_F(FestivalScreens, ThereIsNoFestivalWithoutItsCue) {
  FestivalModule module;
  Say(1000, 2000);
  EXPECT_EQ(module.CheckFestivalStatus(false), -1);
  ObjResourceMgr::Suppose(10005);
  EXPECT_EQ(module.CheckFestivalStatus(false), 1);
  Say(-1000, 2000);
  EXPECT_EQ(module.CheckFestivalStatus(false), 0) << "one still exchanges";
  Say(-2000, -1000);
  EXPECT_EQ(module.CheckFestivalStatus(false), -1);
}

TEST_F(FestivalScreens, WhatAnswersLateIsNotTakenForTheLetterBoughtMeanwhile) {
  FestivalModule module;
  const auto letter = [](auto answer, int id) {
    answer->set_result(Var::RESULT_OK);
    answer->set_activity_id(FestivalModel::kActivity);
    auto& item = *answer->add_items();
    item.set_type(Var::FESTIVAL_ITEM_TYPE_ALPHABET);
    item.set_id(id);
    return answer;
  };
  const auto* row = ActivityGoodsPriceData::GetDataByRewardItem(Var::FESTIVAL_ITEM_TYPE_ALPHABET, 4,
                                                                FestivalModel::kActivity);
  std::vector<int> bought;
  module.Deal({{row->m_Id, 1}}, [&](const auto& rewards) { bought.push_back(rewards.at(0).Id); });
  module.HandleMessage("ResponseOpenActivityBox", {std::shared_ptr<const CCOpenActivityBoxResponse>(letter(
                                                      std::make_shared<CCOpenActivityBoxResponse>(), 3))});
  EXPECT_TRUE(bought.empty());
  EXPECT_TRUE(FestivalModel::sealed.empty()) << "no box opens that would show them";
  for (const int id : {3, 4})
    module.HandleMessage("ResponseGoodsDeal", {std::shared_ptr<const CCActivityGoodsDealResponse>(letter(
                                                  std::make_shared<CCActivityGoodsDealResponse>(), id))});
  EXPECT_EQ(bought, std::vector{4}) << "the other one was bought before";
}
}  // namespace
