#include <set>

#include "core/values/Var.h"
#include "data/tables/events/ActivityContentData.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "server/house/Activity.h"

// The winter festival, in which players collect letters, and midsummer, with its wreaths. Players get
// festival coins for what they do, and exchange them for prizes.

namespace {

constexpr int kCoin = Var::FESTIVAL_ITEM_TYPE_COIN, kGingerbread = Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN,
              kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;
constexpr int kLetters = int(Var::CUR_LETTES.size());
/// The weight of each letter in a box. Rare letters are the expensive ones.
constexpr int kOften[kLetters] = {10, 8, 8, 11, 13, 13, 5, 11, 13, 4};

/// What a player has done in one festival.
struct Stand {
  int64_t until = 0;  ///< end of the festival to which this data belongs
  std::vector<CCActivityContentDataItem> records;
  std::map<std::string, int> exchanged;  ///< number of exchanges, by prize
  SAVED(Stand, until, records, exchanged)
};
struct FestivalState {
  std::map<std::string, Stand> stands;  ///< by activity
  SAVED(FestivalState, stands)
};

bool IsOfAShot(Deed deed) {
  return deed == Deed::Pots || deed == Deed::Combos || deed == Deed::Several || deed == Deed::Banks ||
         deed == Deed::Combinations;
}

class FestivalTime {
 public:
  FestivalTime(TestServer& server, int activity) : server_(server), activity_(activity) {}

  void List(ListActivities& list) {
    Stand& stand = Of(list.account);
    const Season season = server_.SeasonOf(activity_);
    if (season.start > server_.Now() || season.IsOver(server_.Now())) return;
    auto& item = *list.answer.add_activity_items();
    item.set_activity_id(activity_);
    item.set_end_time(season.end);
    item.set_exchange_end_time(season.exchangeEnd);
    Goods(list.account, *item.mutable_goods());
    FillPrices(server_, list.account, activity_, *item.mutable_com_cost_items());
    ForRows(
        [&](const ActivityContentData& row) { *item.mutable_task_data()->add_items() = Record(stand, row); });
    for (const auto& row : ActivityExchangeData::Datas())
      if (row.m_ActivityId == activity_)
        *item.mutable_exchange_data()->add_items() = Exchanged(stand, row.m_Id);
  }

  void Count(Did& did) {
    if (!Runs()) return;
    Stand& stand = Of(did.account);
    ForRows([&](const ActivityContentData& row) {
      if (const auto deed = did.deeds.find(DeedOf(row.m_VisitName)); deed != did.deeds.end())
        Count(did.account, stand, row, deed->second);
    });
    if (std::any_of(did.deeds.begin(), did.deeds.end(), [](auto& deed) { return !IsOfAShot(deed.first); }))
      Tell(did.account);
  }

  /// Sends the progress that the shots of the match have brought.
  void End(MatchOver& over) { Tell(over.account); }

  /// Adds festival coins to a pack that the player has bought in the store.
  void Buy(Bought& bought) {
    if (!Runs() || (bought.type != Var::ITEM_TYPE_COIN && bought.type != Var::ITEM_TYPE_GEM)) return;
    const std::string name = fmt::format("ACT_VN_PURCHASE_ID{}_0_{}", bought.id, activity_);
    ForRows([&](const ActivityContentData& row) {
      if (row.m_VisitName == name) Count(bought.account, Of(bought.account), row, std::max(bought.num, 1));
    });
    Tell(bought.account);
  }

  /// Refreshes tasks that can be done again after a while, such as watching a video ad. The answer contains
  /// the time when they can.
  void Refresh(HandleContent& wish) {
    if (wish.request.activity_id() != activity_) return;
    if (wish.request.type() != Var::HANDLE_ACTIVITY_CONTENT_REFRESH || !Runs()) return;
    ForRows([&](const ActivityContentData& row) {
      for (const int id : wish.request.target_ids())
        if (id == row.m_Id) {
          *wish.answer.add_content_data_items() = Record(Of(wish.account), row);
          wish.answer.set_result(Var::RESULT_OK);
        }
    });
    Goods(wish.account, *wish.answer.mutable_goods());
  }

  int Exchange(Account& account, const ActivityExchangeData& row, CCHandleActivityExchangeResponse& answer) {
    const Season season = server_.SeasonOf(activity_);
    Stand& stand = Of(account);
    int& times = stand.exchanged[std::to_string(row.m_Id)];
    const bool isClosed =
        std::all_of(row.PreExchangeDatas.begin(), row.PreExchangeDatas.end(),
                    [&](auto* before) { return stand.exchanged[std::to_string(before->m_Id)] > 0; });
    if (season.start > server_.Now() || season.IsOver(server_.Now()) || !isClosed ||
        (row.m_TopLimit >= 0 && times >= row.m_TopLimit) || row.ExchangeItems.size() != 1 ||
        !row.ExchangeItems[0])
      return Var::RESULT_ERR_INVALID;
    if (!Take(account, row.CostItems)) return Var::RESULT_ERR_METRAIL_NOT_EH;
    ++times;
    const auto& prize = *row.ExchangeItems[0];
    *answer.add_items() = ItemEx(Gift(account, -1, prize.Type, prize.Id, prize.Num));
    *answer.mutable_exchange_data_item() = Exchanged(stand, row.m_Id);
    Goods(account, *answer.mutable_goods());
    return Var::RESULT_OK;
  }

  /// Opens a box: it contains two letters, or three in one of four cases.
  int OpenBox(Account& account, CCOpenActivityBoxResponse& answer) {
    PriceList prices;
    FillPrices(server_, account, activity_, prices);
    const auto price = std::find_if(prices.begin(), prices.end(), [](auto& row) {
      return row.target_name().find("LETTERBOX") != std::string::npos;
    });
    if (!Runs() || price == prices.end()) return Var::RESULT_ERR_INVALID;
    if (const int missing = account.Pay(price->cost_item().type(), price->cost_item().num())) return missing;
    const int count = server_.Random(4) ? 2 : 3;
    for (int i = 0; i < count; ++i) *answer.add_items() = ItemEx(Gift(account, -1, kLetter, DrawLetter(), 1));
    Goods(account, *answer.mutable_activity_goods());
    *answer.mutable_activity_cost_items() = prices;
    return Var::RESULT_OK;
  }

  /// Trades letters and festival coins. Letters can be bought while the festival runs, and sold as long as
  /// prizes are available.
  int Deal(Account& account, const CCActivityGoodsDealRequest& request, CCActivityGoodsDealResponse& answer) {
    if (request.items().empty() || server_.SeasonOf(activity_).IsOver(server_.Now()))
      return Var::RESULT_ERR_INVALID;
    std::map<std::pair<int, int>, int64_t> costs;
    for (const auto& item : request.items()) {
      const auto* row = ActivityGoodsPriceData::GetDataById(item.id());
      if (!row || row->m_ActivityId != activity_ || !row->GoodsItem || !row->CostItem || item.num() < 1 ||
          item.num() > 10000 || (row->GoodsItem->Type == kLetter && !Runs()))
        return Var::RESULT_ERR_INVALID;
      costs[{row->CostItem->Type, row->CostItem->Id}] += int64_t(item.num()) * row->CostItem->Num;
    }
    for (const auto& [goods, num] : costs)
      if (account.Goods(goods.first, goods.second) < num) return Var::RESULT_ERR_METRAIL_NOT_EH;
    for (const auto& [goods, num] : costs) account.Goods(goods.first, goods.second) -= num;
    for (const auto& item : request.items()) {
      const auto& goods = *ActivityGoodsPriceData::GetDataById(item.id())->GoodsItem;
      *answer.add_items() = ItemEx(Gift(account, -1, goods.Type, goods.Id, int64_t(item.num()) * goods.Num));
    }
    Goods(account, *answer.mutable_goods());
    return Var::RESULT_OK;
  }

 private:
  bool Runs() const { return server_.RunsUntil(activity_) > 0; }
  template <class F>
  void ForRows(F call) const {
    for (const auto& row : ActivityContentData::Datas())
      if (row.m_ActivityId == activity_) call(row);
  }

  /// The player's data for this festival. When a new festival begins, the data and the festival goods are
  /// cleared.
  Stand& Of(Account& account) {
    Stand& stand = account.state<FestivalState>().stands[std::to_string(activity_)];
    const Season season = server_.SeasonOf(activity_);
    if (season.start > stand.until && season.start <= server_.Now()) {
      stand = {};
      account.Goods(kCoin) = 0;
      if (activity_ == Var::CUR_FESTIVAL_ACTIVITY_ID) {
        account.Goods(kGingerbread) = 0;
        for (int letter = 0; letter < kLetters; ++letter) account.Goods(kLetter, letter) = 0;
      }
    }
    stand.until = std::max(season.end, season.exchangeEnd);
    return stand;
  }

  /// The progress of a task. It is reset when the task can be done again.
  CCActivityContentDataItem& Record(Stand& stand, const ActivityContentData& row) {
    auto record = std::find_if(stand.records.begin(), stand.records.end(),
                               [&](auto& own) { return own.id() == row.m_Id; });
    if (record == stand.records.end()) {
      stand.records.emplace_back().set_id(row.m_Id);
      record = stand.records.end() - 1;
    }
    const bool isDaily = row.m_RefreshTime >= ServerClock::kDay / 1000;
    if (record->next_refresh_time() <= server_.Now() && (isDaily || record->next_refresh_time() > 0)) {
      record->set_progress(0);
      record->set_done_times(0);
      record->set_next_refresh_time(isDaily ? (server_.clock.Day() + 1) * ServerClock::kDay : 0);
    }
    return *record;
  }

  void Count(Account& account, Stand& stand, const ActivityContentData& row, int much) {
    auto& record = Record(stand, row);
    const auto isFull = [&] { return row.m_TopLimit >= 0 && record.done_times() >= row.m_TopLimit; };
    if (isFull()) return;
    News& news = news_[account.Id()];
    news.moved.insert(row.m_Id);
    record.set_progress(record.progress() + much);
    while (record.progress() >= std::max(row.m_TargetNum, 1) && !isFull()) {
      record.set_progress(record.progress() - std::max(row.m_TargetNum, 1));
      record.set_done_times(record.done_times() + 1);
      for (const auto& reward : row.RewardItems)
        if (reward) {
          Gift(account, -1, reward->Type, reward->Id, reward->Num);
          news.won[reward->Type] += reward->Num;
        }
    }
    if (!isFull()) return;
    record.set_progress(0);
    if (record.next_refresh_time() == 0)
      record.set_next_refresh_time(server_.Now() + row.m_RefreshTime * 1000LL);
  }

  /// Sends the new progress to the player, after the message that has caused it, such as a match's result.
  void Tell(Account& account) {
    if (!news_.contains(account.Id())) return;
    server_.clock.After(0, [this, player = account.shared_from_this()] {
      const auto news = news_.extract(player->Id());
      if (news.empty()) return;
      CCHandleActivityContentResponse push;
      push.set_result(Var::RESULT_OK);
      push.set_activity_id(activity_);
      push.set_type(Var::HANDLE_ACTIVITY_CONTENT_CHECK_PROGRESS);
      ForRows([&](const ActivityContentData& row) {
        if (news.mapped().moved.contains(row.m_Id)) *push.add_content_data_items() = Record(Of(*player), row);
      });
      for (const auto& [type, num] : news.mapped().won) {
        auto& item = *push.add_items();
        item.set_type(type);
        item.set_id(0);
        item.set_num(num);
      }
      Goods(*player, *push.mutable_goods());
      player->Send(push);
    });
  }

  void Goods(Account& account, CCActivityGoods& goods) const {
    std::vector<std::pair<int, int>> all{{kCoin, 0}};
    if (activity_ == Var::CUR_FESTIVAL_ACTIVITY_ID) {
      all.emplace_back(kGingerbread, 0);
      for (int letter = 0; letter < kLetters; ++letter) all.emplace_back(kLetter, letter);
    }
    FillGoods(goods, account, all);
  }

  static CCActivityExchangeDataItem Exchanged(Stand& stand, int id) {
    CCActivityExchangeDataItem item;
    item.set_id(id);
    item.set_exhange_times(stand.exchanged[std::to_string(id)]);
    return item;
  }

  /// Takes all costs, or nothing if something is missing. The same letter may occur several times, in one
  /// entry or in two.
  static bool Take(Account& account, const std::vector<std::optional<CostItem>>& costs) {
    std::map<std::pair<int, int>, int64_t> needed;
    for (const auto& cost : costs)
      if (cost) needed[{cost->Type, cost->Id}] += cost->Num;
    for (const auto& [goods, num] : needed)
      if (account.Goods(goods.first, goods.second) < num) return false;
    for (const auto& [goods, num] : needed) account.Goods(goods.first, goods.second) -= num;
    return true;
  }

  int DrawLetter() {
    int all = 0;
    for (const int often : kOften) all += often;
    int drawn = server_.Random(all), letter = 0;
    while (drawn >= kOften[letter]) drawn -= kOften[letter++];
    return letter;
  }

  struct News {
    std::set<int> moved;     ///< ids of the tasks with new progress
    std::map<int, int> won;  ///< amounts, by item type
  };
  TestServer& server_;
  const int activity_;
  std::map<std::string, News> news_;  ///< not sent yet, by player
};

}  // namespace

void Festival(TestServer& server) {
  const auto winter = std::make_shared<FestivalTime>(server, int(Var::CUR_FESTIVAL_ACTIVITY_ID));
  const auto summer = std::make_shared<FestivalTime>(server, int(Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0));
  for (const auto& festival : {winter, summer}) {
    server.on<ListActivities>([festival](ListActivities& list) { festival->List(list); });
    server.on<HandleContent>([festival](HandleContent& wish) { festival->Refresh(wish); });
    server.on<Did>([festival](Did& did) { festival->Count(did); });
    server.on<MatchOver>([festival](MatchOver& over) { festival->End(over); });
    server.on<Bought>([festival](Bought& bought) { festival->Buy(bought); });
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
                              ? winter->Deal(account, request, answer)
                              : int(Var::RESULT_ERR_INVALID));
      });

  server.AddCommand("letters WORD", "the player has the letters of that word, and no others",
                    [&server](const Order& order) {
                      std::array<int, kLetters> num{};
                      for (const char letter : order.words[0]) {
                        const auto at =
                            std::find(Var::CUR_LETTES.begin(), Var::CUR_LETTES.end(), std::string(1, letter));
                        if (at == Var::CUR_LETTES.end())
                          throw Order::Error(fmt::format("no letter {}", letter));
                        ++num[size_t(at - Var::CUR_LETTES.begin())];
                      }
                      for (int letter = 0; letter < kLetters; ++letter)
                        order.Player().Goods(kLetter, letter) = num[size_t(letter)];
                      TellActivities(server, order.Player());
                    });
  server.AddCommand("stocking N", "so many festival coins", [&server](const Order& order) {
    order.Player().Goods(kCoin) = order.Number(0);
    TellActivities(server, order.Player());
  });
  server.AddCommand("gingerbread N", "so much gingerbread", [&server](const Order& order) {
    order.Player().Goods(kGingerbread) = order.Number(0);
    TellActivities(server, order.Player());
  });
}
