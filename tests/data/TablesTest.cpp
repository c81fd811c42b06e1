/*
 * Checks the parsing of tables, the content of the game's own tables, and their replacement by
 * files in the data folder. The tests of the parser work on short texts and need no device, while
 * those that use the game's tables call Start() first to load them. The content tests compare
 * tables with each other: Exists() and ExpectItems() look up what a row gives or costs in the
 * table for its type. The last tests write a file to TableFile(), call ReloadData() and look at
 * which rows are then in use.
 */
#include "Device.h"
#include "core/values/ActVar.h"
#include "core/values/Var.h"
#include "data/records/PlayerData.h"
#include "data/tables/ConfigData.h"
#include "data/tables/events/ActivityContentData.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"
#include "data/tables/items/AvatarFrameData.h"
#include "data/tables/items/AvatarIconData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/ChangeBetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/items/TableData.h"
#include "data/tables/offers/DailyBounsData.h"
#include "data/tables/offers/PromotionItemData.h"
#include "data/tables/offers/SlotData.h"
#include "data/tables/offers/VipBonusData.h"
#include "data/tables/play/AchievementData.h"
#include "data/tables/play/CountryData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/ShareData.h"
#include "data/tables/play/VsModeData.h"

namespace {

using Tables = Device;  // the fixture: a device with an empty data folder

/// A row of the tables in the next test.
struct Shop {
  // A member whose column is missing in the table keeps the default given here, so a missing price
  // reads as 0.
  int m_Id = 0;
  std::string m_Name;
  float m_Price = 0;
  bool m_Open = false;
  // The names in this list are compared with the names in the header of the table, so a renamed
  // member would no longer find its column.
  MEMBERS(m_Id, m_Name, m_Price, m_Open)
};

/// Returns each row as "<id>/<name>/<price in cents>;", with "/open" at the end for m_Open.
std::string LoadShops(const std::string& text) {
  // A refused table throws an exception. Turning it into the text "fault" lets valid and refused
  // tables share one list of cases.
  try {
    std::string rows;
    // The conversion to int cuts off fractions of a cent. The cases use 0.5, which a float holds
    // exactly, so it gives 50 and not 49.
    for (const auto& row : ParseData::ParseTable<Shop>(TxtReadUtil::Split(text)))
      rows += std::to_string(row.m_Id) + "/" + row.m_Name + "/" + std::to_string(int(row.m_Price * 100)) +
              (row.m_Open ? "/open;" : ";");
    return rows;
  } catch (const std::exception&) {
    return "fault";
  }
}

// Columns are found by name, so they may come in any order, and an unknown one such as `x` is
// skipped. Since the last column is never read, a row has to end with a comma, or its last value
// is lost: without it, "5,Pub" gives "5//0;". A fault refuses the whole table: fewer rows than
// announced, a negative number of rows, a row with too few cells, or a cell that doesn't fit the
// type of its member, such as 99999999999 for an int.
TEST(ConfigText, ReadsValidTablesAndRefusesOthers) {
  // A table has a description, the number of rows, the header and the rows. Each of them ends with "[sp]".
  const std::pair<const char*, const char*> cases[] = {
      {"t[sp]\n2,,[sp]\nm_Id,m_Name,[sp]\n5,Pub,[sp]\n6,Bar,[sp]\n", "5/Pub/0;6/Bar/0;"},
      {"t[sp]\n1,[sp]\nm_Id,m_Name[sp]\n5,Pub[sp]\n", "5//0;"},  // the last column is never read
      {"t[sp]\n1,[sp]\nm_Open,m_Price,x,m_Name,m_Id,[sp]\n TRUE ,0.5,y,Two\nlines,+7,[sp]\n",
       "7/Two\nlines/50/open;"},
      // In a text that contains "\r\n", a "[sp]" before a single "\n" is part of the cell.
      {"t[sp]\r\n1,[sp]\r\nm_Id,m_Name,[sp]\r\n5,a[sp]\nb,[sp]\r\n", "5/a[sp]\nb/0;"},
      {"t[sp]\n1,[sp]\nm_Id ,m_Name,[sp]\n5,Pub,[sp]\n", "0/Pub/0;"},  // column names must match exactly
      {"t[sp]\n0,[sp]\nm_Id,[sp]\n", ""},
      {"t[sp]\n1,[sp]\nm_Id,[sp]\n1,[sp]\n2,[sp]\n", "1//0;"},  // more rows than their number says
      {"t[sp]\n3,[sp]\nm_Id,[sp]\n1,[sp]\n", "fault"},
      {"t[sp]\n-1,[sp]\nm_Id,[sp]\n1,[sp]\n", "fault"},
      {"t[sp]\n1,[sp]\nm_Id,[sp]\nfive,[sp]\n", "fault"},
      {"t[sp]\n1,[sp]\nm_Id,[sp]\n99999999999,[sp]\n", "fault"},
      {"t[sp]\n1,[sp]\nm_Open,[sp]\n1,[sp]\n", "fault"},
      {"t[sp]\n1,[sp]\nm_Id,m_Name,m_Price,[sp]\n5[sp]\n", "fault"},
      {"no table", "fault"},
  };
  for (const auto& [text, rows] : cases) EXPECT_EQ(LoadShops(text), rows) << text;
}

TEST(ItemText, ReadsItemsRangesAndLists) {
  // An item is "<type>%<id>%<number>". A random number is "<minimum>#<maximum>". "%%" separates items.
  const auto range = RewardItem::ConvertItem("1%2%100#500");
  // The members are read through `range` in the next line, so the test must stop here if the text
  // was refused.
  ASSERT_TRUE(range);
  // A range leaves `Num` at 0. Code that needs an amount has to look at `IsRandomNum` first and
  // then use the two limits.
  EXPECT_TRUE(range->IsRandomNum && range->MinNum == 100 && range->MaxNum == 500 && range->Num == 0);
  // Parts after the third are ignored, so this item is accepted. The texts below are refused
  // because they have too few parts, a range with three limits or without its maximum, a type that
  // is no number, or nothing at all.
  EXPECT_EQ(CostItem::ConvertItem("1%2%3%9")->Num, 3);
  for (const char* broken : {"1%2", "1%2%1#2#3", "1%2%100#", "a%2%3", ""})
    EXPECT_FALSE(RewardItem::ConvertItem(broken)) << broken;
  // An exchange needs a fixed amount, so it refuses the range that a reward accepts.
  EXPECT_FALSE(ExchangeItem::ConvertItem("1%2%3#4"));
  // The properties of a cue are four values, and three are not enough.
  EXPECT_FALSE(CueProperty::ConvertItem("10%20%30"));
  // A broken item stays in the list as an empty entry, so the items after it keep their positions.
  // The "%%" at the end adds no entry, which makes three. Users of such a list must check each
  // entry before they read it.
  const auto list = RewardItem::ConvertItems("1%2%3%%broken%%4%5%6%%");
  ASSERT_EQ(list.size(), 3u);
  EXPECT_TRUE(list[0] && !list[1] && list[2]->Num == 6);
  EXPECT_TRUE(RewardItem::ConvertItems("").empty());
}

// ---- The game's own content

constexpr int kLetterCount = 10;  // different letters of the winter festival

/// Returns whether an item of that type and id exists.
bool Exists(int type, int id) {
  switch (type) {
    case Var::ITEM_TYPE_COIN:
    case Var::ITEM_TYPE_GEM:
    case Var::ITEM_TYPE_PLAY_SPIN:
    case Var::ITEM_TYPE_CUE_FRAG_COIN:
    case Var::ITEM_TYPE_HAMPER_COIN:
    case Var::FESTIVAL_ITEM_TYPE_COIN:
    case Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN:
      return id == 0;  // there is only one kind
    case Var::ITEM_TYPE_CUE:
      // An unknown id gives a substitute cue and not null, so only comparing the ids shows whether
      // the cue exists.
      return CueData::GetCueDataById(id)->m_Id == id;
    case Var::ITEM_TYPE_TABLE:
      // This lookup and those for boxes, icons and frames return null for an unknown id, which
      // becomes false here.
      return TableData::GetTableDataById(id);
    case Var::ITEM_TYPE_BOX:
      return BoxData::GetBoxDataById(id);
    case Var::ITEM_TYPE_FRAGMENT:
      // An unknown fragment gives -1, while 0 is a valid id of a cue.
      return FragmentData::GetCueIdByFragmentId(id) >= 0;
    case Var::ITEM_TYPE_ICON:
      return AvatarIconData::GetAvatarIconDataById(id);
    case Var::ITEM_TYPE_ICON_FRAME:
      return AvatarFrameData::GetDataById(id);
    case Var::FESTIVAL_ITEM_TYPE_ALPHABET:
      // Letters have no lookup of their own here, so only the range of their ids is checked.
      return id >= 0 && id < kLetterCount;
    default:
      // A prize of a type that is not listed above counts as missing. A new type must be added
      // here before a table may use it.
      return false;
  }
}

// Takes a list of any kind of item with a type and an id. An empty list fails as well, because a
// row that gives or costs nothing is a mistake in the table. `where` names the row in the message.
template <class Items>
void ExpectItems(const Items& items, const std::string& where) {
  EXPECT_FALSE(items.empty()) << where;
  // An item that could not be parsed is empty, so it is tested before its type and id are read.
  for (const auto& item : items) EXPECT_TRUE(item && Exists(item->Type, item->Id)) << where;
}

TEST_F(Tables, AllBuiltInTablesLoad) {
  auto& data = Start();
  // The numbers are those of the tables that come with the game. They must be changed here when a
  // row is added or removed.
  EXPECT_EQ(ExpData::Datas().size(), 200);
  EXPECT_EQ(VsModeData::Datas().size(), 19);
  EXPECT_EQ(CountryData::Datas().size(), 240);
  EXPECT_EQ(CueData::Datas().size(), Var::CUE_NUM);
  EXPECT_EQ(AchievementData::Datas().size(), 34);
  EXPECT_EQ(SlotData::Datas().size(), 20);

  // These are the names of the files, which can differ from the names of the classes. For example,
  // "SpinPay" fills SlotPayData.
  const char* names[] = {"Exp",
                         "VsMode",
                         "Country",
                         "Cue",
                         "Achievement",
                         "Spin",
                         "ChangeBet",
                         "SpinPay",
                         "SpinHalloween",
                         "Activity",
                         "ActivityExchangeConfig",
                         "ActivityContentConfig",
                         "ActivityComCostConfig",
                         "ActivityGoodsPriceConfig",
                         "FragmentBox",
                         "CueFragment",
                         "Table",
                         "purchaseItem",
                         "RankRewards",
                         "DailyBonus",
                         "ChatPack",
                         "AvatarIcon",
                         "AvatarFrame",
                         "Share",
                         "SystemRewards",
                         "PromotionArt",
                         "ChipPromotion",
                         "DynamicRs",
                         "PromotionItems",
                         "EventConfig",
                         "EventRewardsConfig",
                         "EventDailyTaskConfig",
                         "EventDailyWinConfig",
                         "PiggyConfig",
                         "VipBonusConfig",
                         "GameItemInfo"};
  for (const std::string name : names) {
    ASSERT_TRUE(data.GetConfigData(name)) << name;
    // Each loaded table is copied to the data folder, except the countries, which are never downloaded.
    EXPECT_EQ(fileExists(TableFile(name)), name != "Country") << name;
  }
}

TEST_F(Tables, CuesAreCompleteAndEachUpgradeImprovesThem) {
  Start();
  // Starting below 0 lets the first cue have the id 0.
  int last = -1;
  for (const auto& cue : CueData::Datas()) {
    const auto& name = cue.m_name;
    EXPECT_GT(cue.m_Id, last) << name << ": the ids must rise, and each may appear only once";
    last = cue.m_Id;
    // Upgrading to each level needs one price and one set of properties, so both lists must be as
    // long as the highest level.
    EXPECT_EQ(int(cue.UpgradeCostItems.size()), cue.m_MaxLv) << name;
    EXPECT_EQ(int(cue.Properties.size()), cue.m_MaxLv) << name;
    // The cue's own values are the sum for level 0. Each step is compared with the one before it,
    // and only the total must rise, so a step may lower one value if the others make up for it.
    int sum = cue.m_Force + cue.m_Spin + cue.m_Time + cue.m_Aim;
    for (const auto& step : cue.Properties) {
      ASSERT_TRUE(step) << name;
      for (const int value : {step->Force, step->Spin, step->Time, step->Aim})
        EXPECT_TRUE(value >= 0 && value <= 10) << name;
      const int newSum = step->Force + step->Spin + step->Time + step->Aim;
      EXPECT_GT(newSum, sum) << name << ": an upgrade has no effect";
      sum = newSum;
    }
    if (cue.m_Type == CueData::TYPE_BOX) {
      // A cue of this type is put together from pieces, so without a fragment that leads to it, no
      // player could complete it.
      EXPECT_GE(FragmentData::GetFragmentIdByCueId(cue.m_Id), 0) << name << " has no pieces";
      // The names of these images contain the class of the cue. Class 0 has no images.
      EXPECT_GE(cue.m_Level, 1) << name << " has no images of its pieces";
    }
    // A cue that is not permanent uses up its energy, so it needs a positive charge to be usable
    // at all.
    EXPECT_TRUE(cue.IsPermanent() || cue.m_Charge > 0) << name;
  }
  for (int id = 0; id <= Var::INSTEAD_CUE_ID; ++id)
    EXPECT_EQ(CueData::Datas().At(id)->m_Id, id) << "the game finds some of these cues by their position";
  EXPECT_TRUE(CueData::GetCueDataById(0)->IsPermanent()) << "the starter cue must never run out of energy";
  constexpr int kUnknownCue = 5555;
  // Callers get a usable cue even for an unknown id and don't have to test for null.
  EXPECT_EQ(CueData::GetCueDataById(kUnknownCue)->m_Id, Var::INSTEAD_CUE_ID);
  // The other direction of the check above: each piece must belong to a cue that is made from
  // pieces.
  for (const auto& piece : FragmentData::Datas())
    EXPECT_EQ(CueData::GetCueDataById(piece.m_CueId)->m_Type, CueData::TYPE_BOX) << piece.m_Name;
}

TEST_F(Tables, EveryPrizeExistsAndProbabilitiesAddUpToOne) {
  Start();
  // The three wheels have different row types, so the parameter is generic and needs only the same
  // member names.
  const auto checkWheel = [](const auto& segments, const char* name) {
    double chance = 0;
    EXPECT_EQ(segments.size(), 20) << name;
    for (const auto& segment : segments) {
      chance += segment.m_Probability;
      EXPECT_TRUE(Exists(segment.m_Type, segment.m_SubId)) << name << " " << segment.id;
      EXPECT_TRUE(segment.m_level >= 0 && segment.m_level <= 3) << name << " " << segment.id;
    }
    // The probabilities are floats, whose sum is rarely exactly 1, so a small difference is
    // allowed.
    EXPECT_NEAR(chance, 1, 1e-5) << name;
  };
  checkWheel(SlotData::Datas(), "Spin");
  checkWheel(SlotPayData::Datas(), "SpinPay");
  checkWheel(SlotFestivalData::Datas(), "SpinHalloween");
  for (const auto& row : ChangeBetData::Datas()) {
    double chance = 0;
    for (const float part : row.betPros) chance += part;
    EXPECT_NEAR(chance, 1, 1e-5) << "bets of row " << row.m_Id;
  }
  for (const auto& day : DailyBounsData::Datas())
    EXPECT_TRUE(Exists(day.m_Type, day.m_ItemId)) << "day " << day.m_Id;
  // An achievement names only the type of its reward, so the item is looked up with the id 0.
  for (const auto& row : AchievementData::Datas())
    for (int tier = 0; tier < 3; ++tier)
      EXPECT_TRUE(row.TargetNum(tier) > 0 && row.RewardNum(tier) > 0 && Exists(row.RewardType(tier), 0))
          << row.m_Name;
  for (const auto& row : ActivityData::Datas())
    EXPECT_TRUE(Exists(row.RewardType, row.RewardId)) << row.m_name;
  for (const auto& row : ActivityExchangeData::Datas()) {
    EXPECT_EQ(row.ExchangeItems.size(), 1u) << row.m_Title;
    ExpectItems(row.ExchangeItems, row.m_Title);
    ExpectItems(row.CostItems, row.m_Title);
    // A stage builds on earlier exchanges, so it must have at least one before it.
    EXPECT_TRUE(!row.IsStage() || !row.PreExchangeDatas.empty()) << row.m_Title;
  }
  for (const auto& row : ActivityContentData::Datas()) ExpectItems(row.RewardItems, row.m_VisitName);
  ASSERT_TRUE(ActivityContentData::VideoData());
  constexpr int kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET, kFestival = Var::CUR_FESTIVAL_ACTIVITY_ID;
  for (int letter = 0; letter < kLetterCount; ++letter) {
    // Buying is the row that gives the letter, and its CostItem holds the price. Selling is the
    // row that takes the letter, and its GoodsItem holds the coins paid out. If a letter cost 10
    // and sold for 12, for example, each round would earn 2 coins without end.
    const auto* buy = ActivityGoodsPriceData::GetDataByRewardItem(kLetter, letter, kFestival);
    const auto* sell = ActivityGoodsPriceData::GetDataByCostItem(kLetter, letter, kFestival);
    ASSERT_TRUE(buy && sell) << "letter " << letter;
    EXPECT_LT(sell->GoodsItem->Num, buy->CostItem->Num) << "buying and selling letters must not earn coins";
  }
  for (const auto& event : EventData::Datas()) {
    EXPECT_FALSE(event.GetRewardsData().empty()) << event.m_Name;
    for (const auto* reward : event.GetRewardsData()) ExpectItems(reward->RewardItems, reward->m_Name);
  }
  for (const auto& task : EventDailyTaskData::Datas()) ExpectItems(std::vector{task.RewardItem}, task.m_Name);
  // Carries the last target from one tier to the next, so the targets must rise through the whole
  // day and not only within a tier.
  int wins = 0;
  for (const auto* tier : EventDailyWinRewardData::StageDatas()) {
    EXPECT_FALSE(tier->PreWinRewardDatas.empty()) << tier->m_Name;
    // This is a copy, so adding the tier itself as the last step does not change the loaded table.
    auto steps = tier->PreWinRewardDatas;
    steps.push_back(tier);
    for (const auto* step : steps) {
      EXPECT_GT(step->m_TargetNum, wins) << tier->m_Name;
      ExpectItems(std::vector{step->RewardItem}, tier->m_Name);
      wins = step->m_TargetNum;
    }
  }
  // After the loops, `wins` is the highest target of the day.
  EXPECT_LE(wins, ActVar::DAILY_WIN_TOP_LIMIT) << "the last reward of the day can't be reached";
  for (int bonus = 0; bonus < 10; ++bonus)
    EXPECT_EQ(VipBonusData::GetDataById(bonus)->Bets.size(), 6u) << bonus;
  for (const auto& row : PromotionItemData::Datas())
    EXPECT_TRUE(Exists(Var::ITEM_TYPE_CUE, row.m_SubId1)) << row.m_Id;
}

TEST_F(Tables, HigherModesCostMoreAndEachModeShowsItsRules) {
  Start();
  // The first and the last mode of 8-ball, 9-ball and tournaments, without the all-in modes 0 and 100.
  const std::pair<int, int> games[] = {{1, 9}, {101, 105}, {200, 202}};
  for (const auto& [first, last] : games)
    for (int id = first; id <= last; ++id) {
      const auto* mode = VsModeData::GetVsModeDataById(id);
      ASSERT_TRUE(mode) << id;
      EXPECT_GT(mode->m_Reward, mode->m_EntryFee) << mode->m_Name;
      EXPECT_NE(mode->ColorDsp.find("[ffd900]"), std::string::npos)
          << mode->m_Name << " has no title for its rules";
      // The first mode of a game has no cheaper one to compare with. For the others, the mode
      // below was already found in the round before, so `below` is not null.
      if (id == first) continue;
      const auto* below = VsModeData::GetVsModeDataById(id - 1);
      EXPECT_TRUE(mode->m_EntryFee > below->m_EntryFee && mode->m_LockLv > below->m_LockLv &&
                  mode->m_RewardExp > below->m_RewardExp)
          << mode->m_Name;
    }
  EXPECT_TRUE(VsModeData::GetVsModeDataById(0)->IsAllIn() && VsModeData::GetVsModeDataById(100)->IsAllIn());
  constexpr int kOnlyGuideLines = 4;  // `m_Rule`
  EXPECT_EQ(VsModeData::GetVsModeDataById(1)->m_Rule, kOnlyGuideLines) << "offline matches use its rules";
}

TEST_F(Tables, LevelsFollowTheExperience) {
  // The experience that each level needs: level 1 begins at 100, level 2 at 300 and ends at 600.
  ExpData::Datas().Replace({{.m_Value = 100}, {.m_Value = 200}, {.m_Value = 300}});
  // The level counts the totals 100, 300 and 600 that have been reached. With 150, level 1 is
  // reached and 50 of the next 200 are done, which gives 0.25. Below 0, the result is that of no
  // experience. The last level shows full progress from 600 on, because no further level follows.
  const struct {
    int64_t exp;
    int lv;
    float progress;
  } cases[] = {{-5, 0, 0}, {99, 0, 0.99f}, {100, 1, 0}, {150, 1, 0.25f}, {600, 2, 1}, {9000, 2, 1}};
  for (const auto& [exp, lv, progress] : cases) {
    EXPECT_EQ(ExpData::GetLvByExp(exp).lv, lv) << exp;
    EXPECT_FLOAT_EQ(ExpData::GetLvByExp(exp).progress, progress) << exp;
  }
  EXPECT_FLOAT_EQ(ExpData::GetLvProgress(1, 150), 0.25f);
  // A level beyond the table counts as complete, so no row is read past its end.
  EXPECT_FLOAT_EQ(ExpData::GetLvProgress(7, 150), 1);
}

TEST_F(Tables, ARowStaysValidWhenItsTableIsReplaced) {
  auto& data = Start();
  // The pointer is taken before the reload on purpose. Code may still hold such a row while a
  // download arrives, so the old rows must stay in memory.
  const auto* oldRow = VsModeData::GetVsModeDataById(3);
  writeFile(TableFile("VsMode"),
            "new[sp]\n2[sp]\nm_Id,m_Name,m_LockLv,[sp]\n3,Harbour Hall II,9,[sp]\n10,Arcade,2,[sp]\n");
  // The new table has only the rooms 3 and 10. Room 3 is replaced, room 10 is added, and room 4,
  // which the file lacks, must remain from the built-in table.
  data.ReloadData("VsMode.txt");
  EXPECT_EQ(oldRow->m_Name, "Harbour Hall");
  EXPECT_EQ(VsModeData::GetVsModeDataById(3)->m_Name, "Harbour Hall II");
  EXPECT_TRUE(VsModeData::GetVsModeDataById(4)) << "the menu needs every built-in room";
  // `m_LockLv` is the level at which the game announces a room; 0: never.
  EXPECT_EQ(VsModeData::GetVsModeDataById(10)->m_LockLv, 0)
      << "the menu has no card for a new room, so no level may unlock it";
}

TEST_F(Tables, RowsAreFoundByIdInATableWithGaps) {
  auto& data = Start();
  // The id is called `m_id` in some tables, and `m_Id` in others.
  for (const char* table : {"AvatarIcon", "FragmentBox", "CueFragment", "Table", "Share"}) {
    // One text serves all five tables because it has both spellings of the id with equal values.
    // The ids 0 and 2 stand at the positions 0 and 1. A lookup by position would therefore return
    // a row for the missing id 1 and nothing for id 2.
    writeFile(TableFile(table), "new[sp]\n2[sp]\nm_Id,m_id,m_CueId,[sp]\n0,0,5,[sp]\n2,2,7,[sp]\n");
    data.ReloadData(std::string(table) + ".txt");
  }
  for (const auto& [id, exists] : {std::pair(1, false), std::pair(2, true)}) {
    EXPECT_EQ(AvatarIconData::GetAvatarIconDataById(id) != nullptr, exists);
    EXPECT_EQ(BoxData::GetBoxDataById(id) != nullptr, exists);
    EXPECT_EQ(TableData::GetTableDataById(id) != nullptr, exists);
    EXPECT_EQ(ShareData::GetDataById(id) != nullptr, exists);
    EXPECT_EQ(FragmentData::GetCueIdByFragmentId(id), exists ? 7 : -1);
  }
}

TEST_F(Tables, AnEmptyWheelTableIsNotUsed) {
  auto& data = Start();
  // The parser accepts a table with 0 rows, but a wheel without segments can't be spun. The 20
  // segments loaded before must stay in use.
  writeFile(TableFile("SpinPay"), "new[sp]\n0[sp]\nid,[sp]\n");
  data.ReloadData("SpinPay.txt");
  EXPECT_EQ(SlotPayData::Datas().size(), 20);
}

TEST_F(Tables, CuesAreFoundWhenTheTableIsNotInOrder) {
  auto& data = Start();
  // The game shows the 25th cue instead of unknown cues.
  for (const auto& [count, expectedRows] : {std::pair(25, 25), std::pair(24, Var::CUE_NUM)}) {
    std::string rows;
    // The ids fall from `count` to 1, so a position never equals its id in the larger table: of 25
    // rows, id 3 stands at position 22. With 24 rows, the cue that replaces unknown ones is
    // missing, and the file must not be used.
    for (int id = count; id > 0; --id) rows += std::to_string(id) + ",[sp]\n";
    writeFile(TableFile("Cue"), "new[sp]\n" + std::to_string(count) + "[sp]\nm_Id,[sp]\n" + rows);
    data.ReloadData("Cue.txt");
    EXPECT_EQ(CueData::Datas().size(), expectedRows)
        << "a table without the 25th cue must be replaced by the built-in table";
    EXPECT_EQ(CueData::GetCueDataById(3)->m_Id, 3) << "the rows may be in any order";
  }
}

}  // namespace
