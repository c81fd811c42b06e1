#include <set>

#include "core/values/Var.h"
#include "data/tables/events/ActivityContentData.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "server/core/Activity.h"

// The winter festival, in which players collect letters, and midsummer, with its wreaths. Players get
// festival coins for what they do, and exchange them for prizes.

namespace {

constexpr int kCoin = Var::FESTIVAL_ITEM_TYPE_COIN, kGingerbread = Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN,
              kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;
constexpr int kLetters = int(Var::CUR_LETTES.size());
/// How likely each letter is in a box. The rarest letters are the most expensive.
constexpr int kLetterWeights[kLetters] = {10, 8, 8, 11, 13, 13, 5, 11, 13, 4};

/// What a player has done in one festival.
struct FestivalProgress {
  int64_t until = 0;  ///< end of the festival to which this data belongs, and of its exchanges
  std::vector<CCActivityContentDataItem> records;
  std::map<std::string, int> exchanged;  ///< number of exchanges, by prize
  SAVED(FestivalProgress, until, records, exchanged)
};
struct FestivalState {
  std::map<std::string, FestivalProgress> stands;  ///< progress, by activity
  SAVED(FestivalState, stands)
};

bool IsShotAction(PlayerAction action) {
  return action == PlayerAction::Pots || action == PlayerAction::Combos ||
         action == PlayerAction::PotsSeveral || action == PlayerAction::Banks ||
         action == PlayerAction::Combinations;
}

class FestivalActivity {
 public:
  FestivalActivity(TestServer& server, int activity) : server_(server), activity_(activity) {}

  void AddToList(ListActivities& list) {
    FestivalProgress& progress = ProgressOf(list.account);
    const Season season = server_.SeasonOf(activity_);
    if (season.start > server_.Now() || season.IsOver(server_.Now())) return;
    auto& item = *list.answer.add_activity_items();
    item.set_activity_id(activity_);
    item.set_end_time(season.end);
    item.set_exchange_end_time(season.exchangeEnd);
    AddGoods(list.account, *item.mutable_goods());
    FillPrices(server_, list.account, activity_, *item.mutable_com_cost_items());
    ForEachTask([&](const ActivityContentData& row) {
      *item.mutable_task_data()->add_items() = FindRecord(progress, row);
    });
    for (const auto& row : ActivityExchangeData::Datas())
      if (row.m_ActivityId == activity_)
        *item.mutable_exchange_data()->add_items() = ExchangeRecord(progress, row.m_Id);
  }

  /// Adds what the player has done to the festival's tasks.
  void CountActions(ActionsDone& event) {
    if (!IsRunning()) return;
    FestivalProgress& progress = ProgressOf(event.account);
    ForEachTask([&](const ActivityContentData& row) {
      if (const auto action = event.actions.find(ActionOf(row.m_VisitName)); action != event.actions.end())
        AddToTask(event.account, progress, row, action->second);
    });
    // Progress from shots alone is sent after the match: see SendShotProgress.
    if (std::any_of(event.actions.begin(), event.actions.end(),
                    [](auto& action) { return !IsShotAction(action.first); }))
      SendProgress(event.account);
  }

  /// Sends the progress that the player has made with the shots of the match. The messages wait for the end
  /// of the match, because they would interrupt the player.
  void SendShotProgress(MatchOver& over) { SendProgress(over.account); }

  /// Counts a pack that the player has bought in the store: for some packs, a task gives festival coins.
  void CountPurchase(ItemBought& purchase) {
    if (!IsRunning() || (purchase.type != Var::ITEM_TYPE_COIN && purchase.type != Var::ITEM_TYPE_GEM)) return;
    const std::string visitName = fmt::format("ACT_VN_PURCHASE_ID{}_0_{}", purchase.id, activity_);
    ForEachTask([&](const ActivityContentData& row) {
      if (row.m_VisitName == visitName)
        AddToTask(purchase.account, ProgressOf(purchase.account), row, std::max(purchase.num, 1));
    });
    SendProgress(purchase.account);
  }

  /// Refreshes tasks that can be done again after a while, such as watching a video ad. The answer contains
  /// the time from which this is possible.
  void RefreshTasks(ContentRequest& content) {
    if (content.request.activity_id() != activity_) return;
    if (content.request.type() != Var::HANDLE_ACTIVITY_CONTENT_REFRESH || !IsRunning()) return;
    ForEachTask([&](const ActivityContentData& row) {
      for (const int id : content.request.target_ids())
        if (id == row.m_Id) {
          *content.answer.add_content_data_items() = FindRecord(ProgressOf(content.account), row);
          content.answer.set_result(Var::RESULT_OK);
        }
    });
    AddGoods(content.account, *content.answer.mutable_goods());
  }

  int Exchange(Account& account, const ActivityExchangeData& row, CCHandleActivityExchangeResponse& answer) {
    const Season season = server_.SeasonOf(activity_);
    FestivalProgress& progress = ProgressOf(account);
    int& exchangeCount = progress.exchanged[std::to_string(row.m_Id)];
    const bool hasPreviousPrizes =
        std::all_of(row.PreExchangeDatas.begin(), row.PreExchangeDatas.end(),
                    [&](auto* previous) { return progress.exchanged[std::to_string(previous->m_Id)] > 0; });
    if (season.start > server_.Now() || season.IsOver(server_.Now()) || !hasPreviousPrizes ||
        (row.m_TopLimit >= 0 && exchangeCount >= row.m_TopLimit) || row.ExchangeItems.size() != 1 ||
        !row.ExchangeItems[0])
      return Var::RESULT_ERR_INVALID;
    if (!TakeGoods(account, row.CostItems)) return Var::RESULT_ERR_METRAIL_NOT_EH;
    ++exchangeCount;
    const auto& prize = *row.ExchangeItems[0];
    *answer.add_items() = GiveOrReplace(server_, account, kNoVipBonus, prize.Type, prize.Id, prize.Num);
    *answer.mutable_exchange_data_item() = ExchangeRecord(progress, row.m_Id);
    AddGoods(account, *answer.mutable_goods());
    return Var::RESULT_OK;
  }

  /// Opens a box: it contains two letters, or three in one of four cases.
  int OpenBox(Account& account, CCOpenActivityBoxResponse& answer) {
    PriceList prices;
    FillPrices(server_, account, activity_, prices);
    const auto price = std::find_if(prices.begin(), prices.end(), [](auto& row) {
      return row.target_name().find("LETTERBOX") != std::string::npos;
    });
    if (!IsRunning() || price == prices.end()) return Var::RESULT_ERR_INVALID;
    if (const int missing = account.Pay(price->cost_item().type(), price->cost_item().num())) return missing;
    const int count = server_.Random(4) ? 2 : 3;
    for (int i = 0; i < count; ++i)
      *answer.add_items() = ToItemEx(GiveBonus(account, kNoVipBonus, kLetter, DrawLetter(), 1));
    AddGoods(account, *answer.mutable_activity_goods());
    *answer.mutable_activity_cost_items() = prices;
    return Var::RESULT_OK;
  }

  /// Trades letters and festival coins. Letters can be bought while the festival runs, and sold as long as
  /// prizes are available.
  int TradeGoods(Account& account, const CCActivityGoodsDealRequest& request,
                 CCActivityGoodsDealResponse& answer) {
    if (request.items().empty() || server_.SeasonOf(activity_).IsOver(server_.Now()))
      return Var::RESULT_ERR_INVALID;
    constexpr int kMaxItems = 10000;               // of one kind, so that no amount overflows
    std::map<std::pair<int, int>, int64_t> costs;  // by type and id
    for (const auto& item : request.items()) {
      const auto* row = ActivityGoodsPriceData::GetDataById(item.id());
      if (!row || row->m_ActivityId != activity_ || !row->GoodsItem || !row->CostItem || item.num() < 1 ||
          item.num() > kMaxItems || (row->GoodsItem->Type == kLetter && !IsRunning()))
        return Var::RESULT_ERR_INVALID;
      costs[{row->CostItem->Type, row->CostItem->Id}] += int64_t(item.num()) * row->CostItem->Num;
    }
    for (const auto& [goods, num] : costs)
      if (account.Goods(goods.first, goods.second) < num) return Var::RESULT_ERR_METRAIL_NOT_EH;
    for (const auto& [goods, num] : costs) account.Goods(goods.first, goods.second) -= num;
    for (const auto& item : request.items()) {
      const auto& goods = *ActivityGoodsPriceData::GetDataById(item.id())->GoodsItem;
      *answer.add_items() =
          ToItemEx(GiveBonus(account, kNoVipBonus, goods.Type, goods.Id, int64_t(item.num()) * goods.Num));
    }
    AddGoods(account, *answer.mutable_goods());
    return Var::RESULT_OK;
  }

 private:
  bool IsRunning() const { return server_.EndTimeIfRunning(activity_) > 0; }
  template <class F>
  void ForEachTask(F call) const {
    for (const auto& row : ActivityContentData::Datas())
      if (row.m_ActivityId == activity_) call(row);
  }

  /// The player's data for this festival. When a new festival begins, the data and the festival goods are
  /// cleared.
  FestivalProgress& ProgressOf(Account& account) {
    FestivalProgress& progress = account.state<FestivalState>().stands[std::to_string(activity_)];
    const Season season = server_.SeasonOf(activity_);
    if (season.start > progress.until && season.start <= server_.Now()) {
      progress = {};
      account.Goods(kCoin) = 0;
      if (activity_ == Var::CUR_FESTIVAL_ACTIVITY_ID) {
        account.Goods(kGingerbread) = 0;
        for (int letter = 0; letter < kLetters; ++letter) account.Goods(kLetter, letter) = 0;
      }
    }
    progress.until = std::max(season.end, season.exchangeEnd);
    return progress;
  }

  /// The progress of a task. It is reset when the task can be done again.
  CCActivityContentDataItem& FindRecord(FestivalProgress& progress, const ActivityContentData& row) {
    auto record = std::find_if(progress.records.begin(), progress.records.end(),
                               [&](auto& entry) { return entry.id() == row.m_Id; });
    if (record == progress.records.end()) {
      progress.records.emplace_back().set_id(row.m_Id);
      record = progress.records.end() - 1;
    }
    const bool isDaily = row.m_RefreshTime >= ServerClock::kDay / 1000;  // m_RefreshTime is in s
    // `next_refresh_time` of other tasks is 0 until they are done.
    if (record->next_refresh_time() <= server_.Now() && (isDaily || record->next_refresh_time() > 0)) {
      record->set_progress(0);
      record->set_done_times(0);
      record->set_next_refresh_time(isDaily ? (server_.clock.Day() + 1) * ServerClock::kDay : 0);
    }
    return *record;
  }

  /// Increases the progress of a task, and gives its rewards each time it is done.
  void AddToTask(Account& account, FestivalProgress& progress, const ActivityContentData& row, int amount) {
    auto& record = FindRecord(progress, row);
    const auto isFull = [&] { return row.m_TopLimit >= 0 && record.done_times() >= row.m_TopLimit; };
    if (isFull()) return;
    UnsentProgress& unsent = unsent_[account.Id()];
    unsent.changedIds.insert(row.m_Id);
    record.set_progress(record.progress() + amount);
    while (record.progress() >= std::max(row.m_TargetNum, 1) && !isFull()) {
      record.set_progress(record.progress() - std::max(row.m_TargetNum, 1));
      record.set_done_times(record.done_times() + 1);
      for (const auto& reward : row.RewardItems)
        if (reward) {
          GiveBonus(account, kNoVipBonus, reward->Type, reward->Id, reward->Num);
          unsent.rewards[reward->Type] += reward->Num;
        }
    }
    if (!isFull()) return;
    record.set_progress(0);
    if (record.next_refresh_time() == 0)
      record.set_next_refresh_time(server_.Now() + row.m_RefreshTime * 1000LL);
  }

  /// Sends the new progress to the player, after the message that has caused it, such as a match's result.
  void SendProgress(Account& account) {
    if (!unsent_.contains(account.Id())) return;
    server_.clock.AfterPause(0, [this, player = account.shared_from_this()] {
      const auto unsent = unsent_.extract(player->Id());
      if (unsent.empty()) return;
      CCHandleActivityContentResponse push;
      push.set_result(Var::RESULT_OK);
      push.set_activity_id(activity_);
      push.set_type(Var::HANDLE_ACTIVITY_CONTENT_CHECK_PROGRESS);
      ForEachTask([&](const ActivityContentData& row) {
        if (unsent.mapped().changedIds.contains(row.m_Id))
          *push.add_content_data_items() = FindRecord(ProgressOf(*player), row);
      });
      for (const auto& [type, num] : unsent.mapped().rewards) {
        auto& item = *push.add_items();
        item.set_type(type);
        item.set_id(0);
        item.set_num(num);
      }
      AddGoods(*player, *push.mutable_goods());
      player->Send(push);
    });
  }

  void AddGoods(Account& account, CCActivityGoods& goods) const {
    std::vector<std::pair<int, int>> typesAndIds{{kCoin, 0}};
    if (activity_ == Var::CUR_FESTIVAL_ACTIVITY_ID) {
      typesAndIds.emplace_back(kGingerbread, 0);
      for (int letter = 0; letter < kLetters; ++letter) typesAndIds.emplace_back(kLetter, letter);
    }
    FillGoods(goods, account, typesAndIds);
  }

  static CCActivityExchangeDataItem ExchangeRecord(FestivalProgress& progress, int id) {
    CCActivityExchangeDataItem item;
    item.set_id(id);
    item.set_exhange_times(progress.exchanged[std::to_string(id)]);
    return item;
  }

  /// Takes all costs, or nothing if something is missing. The same letter may occur several times, in one
  /// entry or in two.
  static bool TakeGoods(Account& account, const std::vector<std::optional<CostItem>>& costs) {
    std::map<std::pair<int, int>, int64_t> needed;  // by type and id
    for (const auto& cost : costs)
      if (cost) needed[{cost->Type, cost->Id}] += cost->Num;
    for (const auto& [goods, num] : needed)
      if (account.Goods(goods.first, goods.second) < num) return false;
    for (const auto& [goods, num] : needed) account.Goods(goods.first, goods.second) -= num;
    return true;
  }

  int DrawLetter() {
    int total = 0;
    for (const int weight : kLetterWeights) total += weight;
    int random = server_.Random(total), letter = 0;
    while (random >= kLetterWeights[letter]) {
      random -= kLetterWeights[letter];
      ++letter;
    }
    return letter;
  }

  struct UnsentProgress {
    std::set<int> changedIds;    ///< ids of the tasks with new progress
    std::map<int, int> rewards;  ///< amounts, by item type
  };
  TestServer& server_;
  const int activity_;
  std::map<std::string, UnsentProgress> unsent_;  ///< not sent yet, by player
};

}  // namespace

void Festival(TestServer& server) {
  const auto winter = std::make_shared<FestivalActivity>(server, int(Var::CUR_FESTIVAL_ACTIVITY_ID));
  const auto summer = std::make_shared<FestivalActivity>(server, int(Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0));
  for (const auto& festival : {winter, summer}) {
    server.on<ListActivities>([festival](ListActivities& list) { festival->AddToList(list); });
    server.on<ContentRequest>([festival](ContentRequest& content) { festival->RefreshTasks(content); });
    server.on<ActionsDone>([festival](ActionsDone& event) { festival->CountActions(event); });
    server.on<MatchOver>([festival](MatchOver& over) { festival->SendShotProgress(over); });
    server.on<ItemBought>([festival](ItemBought& purchase) { festival->CountPurchase(purchase); });
  }
  server.Answer<CCHandleActivityExchangeRequest, CCHandleActivityExchangeResponse>(
      [winter, summer](auto& account, auto& request, auto& answer) {
        answer.set_activity_id(request.activity_id());
        answer.set_target_id(request.target_id());
        const auto* row = ActivityExchangeData::GetDataById(request.target_id());
        answer.set_result(!row || row->m_ActivityId != request.activity_id() ? int(Var::RESULT_ERR_INVALID)
                          : row->m_ActivityId == Var::CUR_FESTIVAL_ACTIVITY_ID
                              ? winter->Exchange(account, *row, answer)
                              : summer->Exchange(account, *row, answer));
      });
  server.Answer<CCOpenActivityBoxRequest, CCOpenActivityBoxResponse>(
      [winter](auto& account, auto& request, auto& answer) {
        answer.set_activity_id(request.activity_id());
        answer.set_result(request.activity_id() == Var::CUR_FESTIVAL_ACTIVITY_ID
                              ? winter->OpenBox(account, answer)
                              : int(Var::RESULT_ERR_INVALID));
      });
  server.Answer<CCActivityGoodsDealRequest, CCActivityGoodsDealResponse>(
      [winter](auto& account, auto& request, auto& answer) {
        answer.set_activity_id(request.activity_id());
        answer.set_result(request.activity_id() == Var::CUR_FESTIVAL_ACTIVITY_ID
                              ? winter->TradeGoods(account, request, answer)
                              : int(Var::RESULT_ERR_INVALID));
      });

  server.AddCommand(
      "letters WORD", "the player has exactly the letters of this word", [&server](const Command& command) {
        std::array<int, kLetters> num{};
        for (const char letter : command.words[0]) {
          const auto at = std::find(Var::CUR_LETTES.begin(), Var::CUR_LETTES.end(), std::string(1, letter));
          if (at == Var::CUR_LETTES.end())
            throw Command::Error(fmt::format("the festival has no letter {}", letter));
          ++num[size_t(at - Var::CUR_LETTES.begin())];
        }
        for (int letter = 0; letter < kLetters; ++letter)
          command.Player().Goods(kLetter, letter) = num[size_t(letter)];
        SendActivities(server, command.Player());
      });
  // In the winter festival, the icon of the coins is a stocking.
  server.AddCommand("stocking N", "sets the player's festival coins", [&server](const Command& command) {
    command.Player().Goods(kCoin) = command.Number(0);
    SendActivities(server, command.Player());
  });
  server.AddCommand("gingerbread N", "sets the player's gingerbread, which opens the festival's hamper",
                    [&server](const Command& command) {
                      command.Player().Goods(kGingerbread) = command.Number(0);
                      SendActivities(server, command.Player());
                    });
}
