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
#include "server/core/TestServer.h"
#include "server/features/Files.h"
#include "support/Packed.h"

namespace {

/// The content of an offer. The game doesn't have this table: it only shows the offer's poster.
struct OfferContent : RowsById<OfferContent> {
  int m_Id = 0;
  std::string m_BillPrice, m_Price, m_Items;
  MEMBERS(m_Id, m_BillPrice, m_Price, m_Items)
};

constexpr size_t kMaxRunning = 2;                       // offers at the same time
constexpr int64_t kDuration = 48 * ServerClock::kHour;  // of an offer
constexpr int64_t kPause = 5 * ServerClock::kDay;       // from the end of an offer until it may return
/// The player only gets an offer if its cue is unlocked at most this many levels above the player's level. So
/// new players see the cue "Harbour Pilot", but not "Midas".
constexpr int kMaxLevelsAhead = 11;

bool Owns(Account& account, const RewardItem& item) {
  const auto& tables = account.player.asset_data().tables();
  return (item.Type == Var::ITEM_TYPE_CUE && account.Cue(item.Id)) ||
         (item.Type == Var::ITEM_TYPE_TABLE &&
          std::any_of(tables.begin(), tables.end(), [&](auto& table) { return table.id() == item.Id; }));
}

bool OwnsAnyItem(Account& account, const OfferContent& content) {
  const auto items = RewardItem::ConvertItems(content.m_Items);
  return std::any_of(items.begin(), items.end(), [&](auto& item) { return item && Owns(account, *item); });
}

/// Returns the state of an offer in the player's record: when the offer began, and when it may return. Adds
/// the state if the record doesn't have it yet.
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

/// Returns whether the player may get this offer. `lv` counts from 0, `m_UnlockLv` from 1.
bool IsSuitable(Account& account, const PromotionItemData& offer) {
  const OfferContent* content = OfferContent::GetDataById(offer.m_Id);
  const CueData* cue = CueData::GetCueDataById(offer.m_SubId1);
  return content && cue && !WasSold(account, offer.m_Id) && !account.Cue(cue->m_Id) &&
         !OwnsAnyItem(account, *content) && cue->m_UnlockLv <= account.player.lv() + 1 + kMaxLevelsAhead;
}

/// Returns the ends of the running offers, by offer. If fewer than two offers are running, first starts the
/// offers that were away longest.
std::map<int, int64_t> RunningOffers(TestServer& server, Account& account) {
  std::map<int, int64_t> running;  // end of each offer: ms, server time
  std::vector<CCPromotionItemState*> waiting;
  for (const PromotionItemData& offer : PromotionItemData::Datas()) {
    auto& state = StateOf(account, offer.m_Id);
    const int64_t end = state.start_time_sell() + kDuration;
    if (!IsSuitable(account, offer)) continue;
    if (state.start_time_sell() > 0 && end > server.Now())
      running[offer.m_Id] = end;
    else if (state.start_time_next() <= server.Now())
      waiting.push_back(&state);
  }
  std::stable_sort(waiting.begin(), waiting.end(),
                   [](auto* a, auto* b) { return a->start_time_sell() < b->start_time_sell(); });
  for (auto* state : waiting) {
    if (running.size() >= kMaxRunning) break;
    state->set_start_time_sell(server.Now());
    state->set_start_time_next(server.Now() + kDuration + kPause);
    running[state->id()] = server.Now() + kDuration;
  }
  return running;
}

/// Returns a damaged package, to test that the game rejects it: cut off ("cut"), with a forbidden component
/// ("foreign"), or nested so deeply that it could crash the game ("deep"). With "digest", the package is
/// intact, but the server sends a wrong checksum for it.
std::string DamagedPackage(const std::string& damage, const std::string& name) {
  const auto layout = [&name](const std::string& text) { return Packed(Bundled(name + ".json", text)); };
  if (damage == "foreign") return layout(R"({ "name": "a", "components": [{ "type": "DlgQueue" }] })");
  if (damage == "deep") {
    std::string open, close;
    for (int i = 0; i < 20000; ++i) {
      open += R"({ "name": "a", "children": [)";
      close += "] }";
    }
    return layout(open + close);
  }
  const std::string whole = readFile(assetRoot() + "/packages/" + name + ".zip").value_or("");
  return whole.substr(0, damage == "cut" ? whole.size() / 2 : whole.npos);
}

void AddOffer(TestServer& server, int id, int64_t timeLeft, CCPromotionResponse& answer) {
  const OfferContent* content = OfferContent::GetDataById(id);
  const auto package = Package(server, PromotionArtData::GetDlgName(id, /*subId=*/0));
  if (!content || !package) return;
  auto& item = *answer.add_items();
  item.set_id(id);
  auto& variant = *item.add_sub_items();
  variant.set_sub_id(0);
  variant.set_left_time(timeLeft / 1000);
  variant.set_resource_url(package->url());
  variant.set_resource_name(package->name());
  variant.set_md5(package->md5());
  auto& object = *variant.add_objects();
  object.set_object_id(id);
  object.set_price(content->m_Price);
  object.set_bill_price(content->m_BillPrice);
}

/// Delivers an offer that was paid for. It may have ended in the meantime, but is delivered only once.
int SellOffer(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& answer) {
  const OfferContent* content = OfferContent::GetDataById(request.id());
  if (!content || content->m_BillPrice != request.product_id() || WasSold(account, request.id()) ||
      OwnsAnyItem(account, *content))
    return Var::RESULT_ERR_INVALID;
  for (const auto& item : RewardItem::ConvertItems(content->m_Items)) {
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
  ConfigTable<OfferContent>("PromotionGoods", {.isDownloadable = false}).LoadData();
  server.AddSale(Var::ITEM_TYPE_PROMOTION, SellOffer);
  server.AddSale(Var::ITEM_TYPE_CHIP_PROMOTION, SellChips);

  struct CommandedOffers {
    bool areActive = false;             ///< replace the usual offers
    std::map<int, int64_t> timeLeft;    ///< ms, by offer
    std::map<int, std::string> damage;  ///< what is wrong with an offer's package
  };
  const auto commanded = std::make_shared<CommandedOffers>();
  server.Answer<CCPromotionRequest, CCPromotionResponse>(
      [&server, commanded](auto& account, auto&, auto& answer) {
        if (commanded->areActive)
          for (const auto& [id, timeLeft] : commanded->timeLeft) AddOffer(server, id, timeLeft, answer);
        else
          for (const auto& [id, end] : RunningOffers(server, account))
            AddOffer(server, id, end - server.Now(), answer);
        for (auto& item : *answer.mutable_items()) {
          const auto damage = commanded->damage.find(item.id());
          if (damage == commanded->damage.end()) continue;
          const std::string name = PromotionArtData::GetDlgName(item.id(), /*subId=*/0);
          auto& variant = *item.mutable_sub_items(0);
          variant.set_resource_url(server.webAddress + "/spoilt/" + damage->second + "/" + name);
          variant.set_md5(damage->second == "digest" ? std::string(32, '0')
                                                     : md5Of(DamagedPackage(damage->second, name)));
        }
      });
  server.AddCommand("offers none", "games that request the offers get none",
                    [commanded](const Command&) { *commanded = {.areActive = true, .timeLeft = {}}; });
  server.AddCommand("offer N TIME",
                    "games that request the offers get this row of PromotionItems, with this time left",
                    [commanded](const Command& command) {
                      commanded->areActive = true;
                      commanded->timeLeft[int(command.Number(0))] = command.Time(1);
                      return command.player && command.player->IsOnline()
                                 ? "A game requests the offers once, soon after its login. So this game may "
                                   "get the offer only after its next login."
                                 : "";
                    });
  server.AddPage("/spoilt", [](const TestServer::WebRequest& request) {
    const std::filesystem::path path(request.path.substr(0, request.path.find('?')));
    return TestServer::WebPage{DamagedPackage(path.parent_path().filename(), path.filename())};
  });
  server.AddCommand("offer N spoilt HOW",
                    "damages the package of this offer; HOW is digest, cut, foreign or deep",
                    [commanded](const Command& command) {
                      const std::string& damage = command.words[1];
                      if (damage != "digest" && damage != "cut" && damage != "foreign" && damage != "deep")
                        throw Command::Error("HOW must be digest, cut, foreign or deep");
                      commanded->damage[int(command.Number(0))] = damage;
                    });
}
