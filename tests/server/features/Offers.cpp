#include <algorithm>
#include <filesystem>
#include <map>

#include "core/values/Var.h"
#include "data/tables/ConfigData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/GameItem.h"
#include "data/tables/offers/ChipPromotionData.h"
#include "data/tables/offers/PromotionArtData.h"
#include "data/tables/offers/PromotionItemData.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"
#include "server/features/Files.h"
#include "server/house/TestServer.h"
#include "support/Packed.h"

namespace {

/// The content of an offer. The game doesn't have this table: it only shows the offer's poster.
struct Goods : RowsById<Goods> {
  int m_Id = 0;
  std::string m_BillPrice, m_Price, m_Items;
  MEMBERS(m_Id, m_BillPrice, m_Price, m_Items)
};

constexpr size_t kAtOnce = 2;
constexpr int64_t kRuns = 48 * ServerClock::kHour, kRests = 5 * ServerClock::kDay;
constexpr int kAhead = 11;  ///< most levels until the cue is unlocked: newcomers see Harbour Pilot, not Midas

bool Owns(Account& account, const RewardItem& item) {
  const auto& tables = account.player.asset_data().tables();
  return (item.Type == Var::ITEM_TYPE_CUE && account.Cue(item.Id)) ||
         (item.Type == Var::ITEM_TYPE_TABLE &&
          std::any_of(tables.begin(), tables.end(), [&](auto& table) { return table.id() == item.Id; }));
}

bool OwnsSome(Account& account, const Goods& goods) {
  const auto items = RewardItem::ConvertItems(goods.m_Items);
  return std::any_of(items.begin(), items.end(), [&](auto& item) { return item && Owns(account, *item); });
}

/// The state of an offer in the player's record: when it began, and when it may return.
CCPromotionItemState& StateOf(Account& account, int id) {
  auto& states = *account.player.mutable_other_data()->mutable_promotion_data()->mutable_item_states();
  for (auto& state : states)
    if (state.id() == id) return state;
  auto& state = *states.Add();
  state.set_id(id);
  return state;
}
bool WasSold(Account& account, int id) {
  const auto& bought = account.player.other_data().promotion_data().buy_records();
  return std::any_of(bought.begin(), bought.end(), [id](auto& record) { return record.id() == id; });
}

bool Suits(Account& account, const PromotionItemData& offer) {
  const Goods* goods = Goods::GetDataById(offer.m_Id);
  const CueData* cue = CueData::GetCueDataById(offer.m_SubId1);
  return goods && cue && !WasSold(account, offer.m_Id) && !account.Cue(cue->m_Id) &&
         !OwnsSome(account, *goods) && cue->m_UnlockLv <= account.player.lv() + 1 + kAhead;
}

/// The running offers. Up to two run at the same time; the offer that was away longest is the next to start.
std::map<int, int64_t> Running(TestServer& server, Account& account) {
  std::map<int, int64_t> running;  // end of each offer: ms, server time
  std::vector<CCPromotionItemState*> waiting;
  for (const PromotionItemData& offer : PromotionItemData::Datas()) {
    auto& state = StateOf(account, offer.m_Id);
    const int64_t end = state.start_time_sell() + kRuns;
    if (!Suits(account, offer)) continue;
    if (state.start_time_sell() > 0 && end > server.Now())
      running[offer.m_Id] = end;
    else if (state.start_time_next() <= server.Now())
      waiting.push_back(&state);
  }
  std::stable_sort(waiting.begin(), waiting.end(),
                   [](auto* a, auto* b) { return a->start_time_sell() < b->start_time_sell(); });
  for (auto* state : waiting) {
    if (running.size() >= kAtOnce) break;
    state->set_start_time_sell(server.Now());
    state->set_start_time_next(server.Now() + kRuns + kRests);
    running[state->id()] = server.Now() + kRuns;
  }
  return running;
}

/// Returns a damaged package, to test that the game rejects it: cut off, with a forbidden component, or
/// nested so deeply that it could crash the game.
std::string Spoil(const std::string& how, const std::string& name) {
  const auto layout = [&name](const std::string& text) { return Packed(Bundled(name + ".json", text)); };
  if (how == "foreign") return layout(R"({ "name": "a", "components": [{ "type": "DlgQueue" }] })");
  if (how == "deep") {
    std::string open, close;
    for (int i = 0; i < 20000; ++i) open += R"({ "name": "a", "children": [)", close += "] }";
    return layout(open + close);
  }
  const std::string whole = readFile(assetRoot() + "/packages/" + name + ".zip").value_or("");
  return whole.substr(0, how == "cut" ? whole.size() / 2 : whole.npos);
}

void Announce(TestServer& server, int id, int64_t left, CCPromotionResponse& answer) {
  const Goods* goods = Goods::GetDataById(id);
  const auto package = Package(server, PromotionArtData::GetDlgName(id, 0));
  if (!goods || !package) return;
  auto& item = *answer.add_items();
  item.set_id(id);
  auto& variant = *item.add_sub_items();
  variant.set_sub_id(0);
  variant.set_left_time(left / 1000);
  variant.set_resource_url(package->url());
  variant.set_resource_name(package->name());
  variant.set_md5(package->md5());
  auto& thing = *variant.add_objects();
  thing.set_object_id(id);
  thing.set_price(goods->m_Price);
  thing.set_bill_price(goods->m_BillPrice);
}

/// Delivers an offer that was paid for. It may have ended in the meantime, but is delivered only once.
int Sell(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& answer) {
  const Goods* goods = Goods::GetDataById(request.id());
  if (!goods || goods->m_BillPrice != request.product_id() || WasSold(account, request.id()) ||
      OwnsSome(account, *goods))
    return Var::RESULT_ERR_INVALID;
  for (const auto& item : RewardItem::ConvertItems(goods->m_Items)) {
    if (!item) continue;
    account.Give(item->Type, item->Id, item->Num);
    auto& given = *answer.add_items();
    given.set_type(item->Type);
    given.set_id(item->Id);
    given.set_num(item->Num);
  }
  auto& record = *account.player.mutable_other_data()->mutable_promotion_data()->add_buy_records();
  record.set_id(request.id());
  record.set_buy_times(1);
  return Var::RESULT_OK;
}

/// Delivers the coins of the offer after a lost match: exactly as many as the poster says, without a VIP
/// factor.
int SellChips(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& answer) {
  const ChipPromotionData* row = ChipPromotionData::GetDataById(request.id());
  if (!row || row->m_BillPrice != request.product_id()) return Var::RESULT_ERR_INVALID;
  account.Give(Var::ITEM_TYPE_COIN, 0, row->m_ChipNum);
  auto& coins = *answer.mutable_item();
  coins.set_type(Var::ITEM_TYPE_COIN);
  coins.set_id(0);
  coins.set_num(int32_t(row->m_ChipNum));
  return Var::RESULT_OK;
}

}  // namespace

void Offers(TestServer& server) {
  ConfigTable<Goods>("PromotionGoods", {.download = false}).LoadData();
  server.AddSale(Var::ITEM_TYPE_PROMOTION, Sell);
  server.AddSale(Var::ITEM_TYPE_CHIP_PROMOTION, SellChips);

  struct Ordered {
    bool on = false;
    std::map<int, int64_t> left;        ///< ms, by offer
    std::map<int, std::string> spoilt;  ///< what is wrong with an offer's package
  };
  const auto ordered = std::make_shared<Ordered>();
  server.Answer<CCPromotionRequest, CCPromotionResponse>(
      [&server, ordered](auto& account, auto&, auto& answer) {
        if (ordered->on)
          for (const auto& [id, left] : ordered->left) Announce(server, id, left, answer);
        else
          for (const auto& [id, end] : Running(server, account))
            Announce(server, id, end - server.Now(), answer);
        for (auto& item : *answer.mutable_items()) {
          const auto how = ordered->spoilt.find(item.id());
          if (how == ordered->spoilt.end()) continue;
          const std::string name = PromotionArtData::GetDlgName(item.id(), 0);
          auto& variant = *item.mutable_sub_items(0);
          variant.set_resource_url(server.webAddress + "/spoilt/" + how->second + "/" + name);
          variant.set_md5(how->second == "digest" ? std::string(32, '0') : md5Of(Spoil(how->second, name)));
        }
      });
  server.AddCommand("offers none", "whoever asks now hears of no offer",
                    [ordered](const Order&) { *ordered = {.on = true, .left = {}}; });
  server.AddCommand(
      "offer N TIME",
      "whoever asks now hears of this offer, by its row in PromotionItems, with so much time left",
      [ordered](const Order& order) {
        ordered->on = true;
        ordered->left[int(order.Number(0))] = order.Time(1);
        return order.player && order.player->IsHere()
                   ? "A game asks once, soon after its login: one that has asked hears of it next time."
                   : "";
      });
  server.Web("/spoilt", [](const TestServer::Visit& visit) {
    const std::filesystem::path path(visit.path.substr(0, visit.path.find('?')));
    return TestServer::Page{Spoil(path.parent_path().filename(), path.filename())};
  });
  server.AddCommand("offer N spoilt HOW",
                    "its package has another digest (digest), is cut, foreign or nested too deep",
                    [ordered](const Order& order) {
                      const std::string& how = order.words[1];
                      if (how != "digest" && how != "cut" && how != "foreign" && how != "deep")
                        throw Order::Error("spoilt how? digest, cut, foreign or deep");
                      ordered->spoilt[int(order.Number(0))] = how;
                    });
}
