#include <gtest/gtest.h>

#include "core/time/TimeUtil.h"
#include "data/GameData.h"
#include "data/resources/ObjResourceMgr.h"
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
  Say(1000, 2000,
      {{4, 1}, {0, 1}, {1, 1}, {2, 1}, {3, 1}, {5, 1}, {6, 1}});  // all of CHRISTMAS but A and an S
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
}  // namespace
