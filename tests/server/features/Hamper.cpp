#include <algorithm>
#include <numeric>

#include "core/values/Var.h"
#include "data/tables/items/CueData.h"
#include "server/core/Activity.h"

// A hamper has nine cards, which the player turns one by one. Their order is drawn when the hamper opens. The
// game doesn't know the order, so the player can neither change nor read which card comes next.

namespace {

constexpr int kCards = 9;
/// Price of the next card in gems, by the number of turned cards.
constexpr int kCardPrices[kCards + 1] = {0, 1, 2, 3, 4, 6, 8, 10, 12, 0};
constexpr int kGreen = 0, kPurple = 1, kGold = 2;  // levels of the prizes

struct Prize {
  int level, type, id, num;
};
constexpr Prize kGreens[] = {{kGreen, Var::ITEM_TYPE_COIN, 0, 600},
                             {kGreen, Var::ITEM_TYPE_COIN, 0, 1000},
                             {kGreen, Var::ITEM_TYPE_COIN, 0, 1500},
                             {kGreen, Var::ITEM_TYPE_COIN, 0, 2500},
                             {kGreen, Var::ITEM_TYPE_PLAY_SPIN, 0, 1},
                             {kGreen, Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 3},
                             {kGreen, Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 5},
                             {kGreen, Var::ITEM_TYPE_GEM, 0, 2},
                             {kGreen, Var::ITEM_TYPE_BOX, 0, 1}};
constexpr Prize kPurples[] = {
    {kPurple, Var::ITEM_TYPE_GEM, 0, 10},      {kPurple, Var::ITEM_TYPE_BOX, 1, 1},
    {kPurple, Var::ITEM_TYPE_COIN, 0, 8000},   {kPurple, Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 15},
    {kPurple, Var::ITEM_TYPE_PLAY_SPIN, 0, 4}, {kPurple, Var::ITEM_TYPE_RANDOM_CUE_C, 0, 1}};
constexpr Prize kGolds[] = {
    {kGold, Var::ITEM_TYPE_FRAGMENT, 8, 1},  {kGold, Var::ITEM_TYPE_FRAGMENT, 9, 1},
    {kGold, Var::ITEM_TYPE_FRAGMENT, 10, 1}, {kGold, Var::ITEM_TYPE_BOX, 2, 1},
    {kGold, Var::ITEM_TYPE_GEM, 0, 30},      {kGold, Var::ITEM_TYPE_RANDOM_CUE_B, 0, 1}};

/// An open hamper.
struct Game {
  std::vector<CCHamperItem> cards;  ///< the turned cards in their order, then the others
  std::vector<CCHamperItem> order;  ///< order in which the cards are turned
  int step = -1;                    ///< number of turned cards; -1: no hamper is open
  int resets = 0;                   ///< how often the cards were drawn again
  int bet = 1;                      ///< multiplies the next prize
  SAVED(Game, cards, order, step, resets, bet)
};
struct HamperState {
  std::map<std::string, Game> games;  ///< by activity
  bool hadFree = false;               ///< the player has had the first hamper, which is free
  SAVED(HamperState, games, hadFree)
};

CCHamperItem MakeCard(const Prize& prize) {
  CCHamperItem card;
  card.mutable_item()->set_type(prize.type);
  card.mutable_item()->set_id(prize.id);
  card.mutable_item()->set_num(prize.num);
  card.mutable_item()->set_pre_num(prize.num);
  card.set_item_level(prize.level);
  card.set_bet(prize.type == Var::ITEM_TYPE_CHMS_HAMPER_BET ? prize.num : 1);
  return card;
}
bool IsMultiplier(const CCHamperItem& card) { return card.item().type() == Var::ITEM_TYPE_CHMS_HAMPER_BET; }
bool IsCue(int type) { return type >= Var::ITEM_TYPE_RANDOM_CUE_C && type <= Var::ITEM_TYPE_RANDOM_CUE_S; }
/// Returns whether a multiplier card has no effect: no card follows it, or the next card is a cue, which
/// can't be multiplied.
bool HasUselessMultiplier(const std::vector<CCHamperItem>& order) {
  for (size_t i = 0; i < order.size(); ++i)
    if (IsMultiplier(order[i]) && (i + 1 == order.size() || IsCue(order[i + 1].item().type()))) return true;
  return false;
}
bool IsSameCard(const CCHamperItem& a, const CCHamperItem& b) { return a.loc_id() == b.loc_id(); }

class Hampers {
 public:
  explicit Hampers(TestServer& server) : server_(server) {}

  void Get(Account& account, const CCGetHamperRequest& request, CCGetHamperResponse& answer) {
    const int activity = request.activity_id();
    answer.set_type(request.type());
    answer.set_activity_id(activity);
    const int result = request.type() == Var::GET_HAMPER_TYPE_SYNC ? CheckOpen(account, activity)
                                                                   : OpenHamper(account, activity);
    answer.set_result(result);
    if (result != Var::RESULT_OK) return;
    Fill(GameOf(account, activity), answer);
    AddGoods(account, activity, *answer.mutable_activity_goods());
    FillPrices(server_, account, activity, *answer.mutable_activity_cost_items());
  }

  void Handle(Account& account, const CCHandleHamperRequest& request, CCHandleHamperResponse& answer) {
    answer.set_type(request.type());
    answer.set_activity_id(request.activity_id());
    Game& game = GameOf(account, request.activity_id());
    const int result = game.step < 0                                       ? int(Var::RESULT_ERR_INVALID)
                       : request.type() == Var::HANDLE_HAMPER_TYPE_OPEN    ? TurnCard(account, game, answer)
                       : request.type() == Var::HANDLE_HAMPER_TYPE_REFRESH ? RedrawCards(account, game)
                                                                           : CloseHamper(game);
    answer.set_result(result);
    if (result != Var::RESULT_OK) return;
    Fill(game, answer);
    AddGoods(account, request.activity_id(), *answer.mutable_activity_goods());
  }

  /// Replaces the next card of the open hamper.
  void ReplaceNextCard(Account& account, int type, int num) {
    for (auto& [activity, game] : account.state<HamperState>().games) {
      if (game.step < 0 || game.step >= kCards) continue;
      CCHamperItem& next = game.order[size_t(game.step)];
      const int position = next.loc_id();
      next = MakeCard({next.item_level(), type, 0, num});
      next.set_loc_id(position);
      for (auto& card : game.cards)
        if (IsSameCard(card, next)) card = next;
    }
  }

 private:
  static Game& GameOf(Account& account, int activity) {
    return account.state<HamperState>().games[std::to_string(activity)];
  }
  static void AddGoods(Account& account, int activity, CCActivityGoods& goods) {
    if (activity == Var::DAILY_EVENT_ID) return FillGoods(goods, account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
    FillGoods(goods, account, {{Var::FESTIVAL_ITEM_TYPE_COIN, 0}, {Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, 0}});
  }
  template <class Answer>
  static void Fill(const Game& game, Answer& answer) {
    answer.mutable_hamper()->set_step(std::max(game.step, 0));
    for (const auto& card : game.cards) *answer.mutable_hamper()->add_items() = card;
    answer.mutable_open_cost()->set_type(Var::ITEM_TYPE_GEM);
    answer.mutable_open_cost()->set_num(kCardPrices[std::clamp(game.step, 0, kCards)]);
    answer.mutable_refresh_cost()->set_type(Var::ITEM_TYPE_GEM);
    answer.mutable_refresh_cost()->set_num(game.resets + 1);
  }

  static int CheckOpen(Account& account, int activity) {
    return GameOf(account, activity).step < 0 ? Var::RESULT_ERR_INVALID : Var::RESULT_OK;
  }

  /// Opens a new hamper. If an open hamper has no turned cards, the player keeps it and pays nothing;
  /// otherwise its remaining cards are lost.
  int OpenHamper(Account& account, int activity) {
    Game& game = GameOf(account, activity);
    if (game.step == 0) return Var::RESULT_OK;
    if (!server_.EndTimeIfRunning(activity)) return Var::RESULT_ERR_INVALID;  // the activity isn't running
    PriceList prices;
    FillPrices(server_, account, activity, prices);
    const auto price = std::find_if(prices.begin(), prices.end(), [](auto& row) {
      return row.target_name().find("HAMPERBOX") != std::string::npos;
    });
    if (price == prices.end()) return Var::RESULT_ERR_INVALID;
    if (const int error = account.Pay(price->cost_item().type(), price->cost_item().num())) return error;
    if (activity == Var::DAILY_EVENT_ID) account.state<HamperState>().hadFree = true;
    game = {};
    game.step = 0;
    DrawCards(game);
    return Var::RESULT_OK;
  }

  /// Draws the cards: six green, two purple, and a gold card. One or two of the green cards are multipliers.
  /// The gold card is the last of `cards`, because the game shows the last card in the middle of the board.
  /// It can be turned at any time: `order` is random.
  void DrawCards(Game& game) {
    std::vector<Prize> prizes;
    const auto draw = [&](const auto& from, int count) {
      std::vector<int> indices(std::size(from));
      std::iota(indices.begin(), indices.end(), 0);
      for (int i = 0; i < count; ++i) {
        const int at = server_.Random(int(indices.size()));
        prizes.push_back(from[indices[size_t(at)]]);
        indices.erase(indices.begin() + at);
      }
    };
    const int multipliers = 1 + server_.Random(2);
    for (int i = 0; i < multipliers; ++i) {
      const bool isRare = i > 0 && server_.Random(4) == 0;
      const int factor = i == 0 ? 2 : isRare ? 5 : 3;
      prizes.push_back({kGreen, Var::ITEM_TYPE_CHMS_HAMPER_BET, 0, factor});
    }
    draw(kGreens, 6 - multipliers);
    draw(kPurples, 2);
    Shuffle(prizes);
    draw(kGolds, 1);
    game.cards.clear();
    for (int i = 0; i < kCards; ++i) {
      game.cards.push_back(MakeCard(prizes[size_t(i)]));
      game.cards.back().set_loc_id(i);
    }
    game.order = game.cards;
    do {
      Shuffle(game.order);
    } while (HasUselessMultiplier(game.order));
  }
  template <class List>
  void Shuffle(List& list) {
    for (size_t i = list.size(); i > 1; --i) std::swap(list[i - 1], list[size_t(server_.Random(int(i)))]);
  }

  int TurnCard(Account& account, Game& game, CCHandleHamperResponse& answer) {
    if (game.step >= kCards) return Var::RESULT_ERR_INVALID;
    if (const int error = account.Pay(Var::ITEM_TYPE_GEM, kCardPrices[game.step])) return error;
    const CCHamperItem card = game.order[size_t(game.step)];
    // The card moves behind the cards that are already turned. The others keep their order.
    const auto position = std::find_if(game.cards.begin() + game.step, game.cards.end(),
                                       [&](auto& c) { return IsSameCard(c, card); });
    std::rotate(game.cards.begin() + game.step, position, position + 1);
    ++game.step;
    *answer.mutable_item() = card;
    if (IsMultiplier(card)) {
      game.bet *= int(card.item().num());
      return Var::RESULT_OK;
    }
    const CCItemEx& prize = card.item();
    *answer.mutable_item()->mutable_item() =
        GivePrize(account, prize.type(), prize.id(), prize.num() * game.bet);
    game.bet = 1;
    return Var::RESULT_OK;
  }

  CCItemEx GivePrize(Account& account, int type, int id, int64_t num) {
    constexpr int kBonus = Var::VIP_BONUS_ID_HAMPER_REWARD;
    if (!IsCue(type)) return GiveOrReplace(server_, account, kBonus, type, id, num);
    // A cue of this class that the player doesn't own, or piece coins if the player owns them all.
    constexpr int kCoinCues = 1000;  // the cues that are sold for coins
    constexpr int kPieceCoins = 20;
    std::vector<int> cues;
    for (const auto& cue : CueData::Datas())
      if (cue.m_Type == kCoinCues && cue.m_Level == type - Var::ITEM_TYPE_RANDOM_CUE_C &&
          !account.Cue(cue.m_Id))
        cues.push_back(cue.m_Id);
    if (cues.empty()) {
      CCItemEx pieceCoins =
          ToItemEx(GiveBonus(account, kBonus, Var::ITEM_TYPE_CUE_FRAG_COIN, 0, kPieceCoins * num));
      pieceCoins.set_old_type(type);
      return pieceCoins;
    }
    return ToItemEx(
        GiveBonus(account, kBonus, Var::ITEM_TYPE_CUE, cues[size_t(server_.Random(int(cues.size())))], 1));
  }

  int RedrawCards(Account& account, Game& game) {
    if (game.step > 0) return Var::RESULT_ERR_INVALID;
    if (const int error = account.Pay(Var::ITEM_TYPE_GEM, game.resets + 1)) return error;
    ++game.resets;
    DrawCards(game);
    return Var::RESULT_OK;
  }

  static int CloseHamper(Game& game) {
    game = {};
    return Var::RESULT_OK;
  }

  TestServer& server_;
};

}  // namespace

void Hamper(TestServer& server) {
  const auto hampers = std::make_shared<Hampers>(server);
  server.on<ListPrices>([](ListPrices& prices) {
    if (prices.activity != Var::DAILY_EVENT_ID || prices.account.state<HamperState>().hadFree) return;
    for (auto& price : prices.list)
      if (price.target_name() == Var::ACT_TN_OPEN_HAMPERBOX_0_10000) price.mutable_cost_item()->set_num(0);
  });
  server.Answer<CCGetHamperRequest, CCGetHamperResponse>(
      [hampers](auto& account, auto& request, auto& answer) { hampers->Get(account, request, answer); });
  server.Answer<CCHandleHamperRequest, CCHandleHamperResponse>(
      [hampers](auto& account, auto& request, auto& answer) { hampers->Handle(account, request, answer); });
  server.AddCommand(
      "card TYPE N", "sets the next card of the player's hamper; \"card 400 3\" triples the card after it",
      [hampers](const Command& command) {
        hampers->ReplaceNextCard(command.Player(), int(command.Number(0)), int(command.Number(1)));
      });
}
