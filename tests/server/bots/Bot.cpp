#include "server/bots/Bot.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"

namespace {
constexpr double kLostLine = 10;  // s
constexpr double kSearch = 10;    // s
constexpr double kExpect = 60;    // s
constexpr int kWellPlayed = 6;    // a row of ChatPack
}  // namespace

Bot::Bot(TestServer& server, const Person& who, std::shared_ptr<Account> account)
    : server_(server), who_(who), self_(std::move(account)), friend_(server, *this) {
  self_->isBot = true;
}

// ---- like a game

void Bot::SendToServer(int code, const google::protobuf::Message& message) {
  if (const auto body = Encode(message)) server_.Receive(*this, code, *body);
}

void Bot::After(double seconds, std::function<void()> act) {
  server_.clock.After(seconds, [bot = weak_from_this(), visit = visit_, act = std::move(act), this] {
    if (const auto here = bot.lock(); here && visit_ == visit) act();
  });
}

void Bot::AfterHere(double seconds, std::function<void()> act) {
  After(seconds, [this, act = std::move(act), match = matches_] {
    if (matches_ == match) act();
  });
}

void Bot::Come() {
  if (IsHere()) return;
  ++visit_;
  CCLoginRequest login;
  login.set_user_id(Id());
  login.set_type(0);
  login.set_token(self_->token);
  SendToServer(login);
}

void Bot::Go() {
  // Also for a bot that is offline: if it has lost the connection, this cancels its planned login.
  ++visit_;
  if (!IsHere()) return;
  player_.reset();
  doing_ = Doing::Nothing;
  server_.Leave(*this);
  account = nullptr;
}

void Bot::Stay(bool here) {
  isCommanded_ = true;
  here ? DropEverything() : Go();
}

void Bot::Expect(bool match) {
  if (doing_ == (match ? Doing::Nothing : Doing::Expecting))
    doing_ = match ? Doing::Expecting : Doing::Nothing;
  if (match) After(kExpect, [this] { Expect(false); });
}

void Bot::Lose(double seconds) {
  Go();
  After(seconds, [this] { Come(); });
}

void Bot::DropEverything() {
  Come();
  const auto opponent = server_.Find(opponent_);
  if (doing_ == Doing::Playing && opponent && opponent->isBot) LeaveMatch();
  LeaveTable();
  StopSearch();
}

void Bot::Dawdle() {
  if (player_) player_->dawdles = true;
}

void Bot::Search(int mode) {
  const auto* room = VsModeData::GetVsModeDataById(mode);
  if (!IsFree() || !room) return;
  // Bots always have enough coins for the fee.
  self_->player.set_coin(std::max(self_->player.coin(), 3 * int64_t(std::max(room->m_EntryFee, 1000))));
  doing_ = Doing::Searching;
  mode_ = mode;
  CCMatchRequest request;
  request.set_user_id(Id());
  request.set_contest_type(mode);
  SendToServer(request);
  After(kSearch, [this, search = ++searches_] {
    if (searches_ == search) StopSearch();
  });
}

void Bot::StopSearch() {
  if (doing_ != Doing::Searching) return;
  doing_ = Doing::Nothing;
  CCMatchQuitRequest quit;
  quit.set_user_id(Id());
  quit.set_contest_type(mode_);
  SendToServer(quit);
}

void Bot::Send(int code, const google::protobuf::Message& message) {
  const auto as = [&]<class M>(auto take) {
    if (const auto* typed = dynamic_cast<const M*>(&message)) take(*typed);
  };
  switch (code) {
    case 101:
      return as.operator()<CCLoginResponse>([this](auto& answer) { OnLogin(answer); });
    case 388:
      return as.operator()<CCNewMatchResponse>([this](auto& answer) { OnMatch(answer); });
    case 105:
      return as.operator()<CCWinResponse>([this](auto& answer) { OnOver(answer); });
    case 118:
      return as.operator()<CCChatResponse>([this](auto& said) { OnHeard(said.id()); });
    case 107:
      return OnWish();
    case 108:
      if (doing_ == Doing::Leaving) LeaveTable();
      return;
    case 391: {
      CCMatchConfirmRequest still;
      still.set_id(Id());
      still.set_contest_type(mode_);
      return SendToServer(still);
    }
  }
  friend_.Hear(code, message);
  if (player_) player_->Hear(code, message);
}

// ---- a match

void Bot::OnLogin(const CCLoginResponse& answer) {
  friend_.Arrive();
  const auto& match = answer.other().cur_play_game_state();
  if (!match.has_pvp_state() || match.state() != 0) return;
  Sit(match.pvp_state().oppo(), match.room_type());
  player_->Return(match.pvp_state().syncdata());
}

void Bot::OnMatch(const CCNewMatchResponse& answer) {
  doing_ = Doing::Nothing;
  if (!answer.has_opponent_info()) return;
  Sit(answer.opponent_info(), answer.room_type());
  if (Maybe(who_.talk)) Mention(ChatType::Greeting, 1);
  player_->Begin(answer.sync_data());
}

void Bot::Sit(const CCPlayer& opponent, int mode) {
  doing_ = Doing::Playing;
  ++matches_;
  mode_ = mode;
  opponent_ = opponent.id();
  lastSaid_ = -1;
  hasDecided_ = false;
  BotPlayer::World world;
  world.say = [this](int code, auto& message) { SendToServer(code, message); };
  world.after = [this](double seconds, auto act) { After(seconds, std::move(act)); };
  world.now = [this] { return server_.Now(); };
  player_ = std::make_unique<BotPlayer>(std::move(world), self_->player, opponent, mode, who_.temper,
                                        server_.chance());
  player_->onMoment = [this](Moment moment) { OnMoment(moment); };
  if (!IsNewcomer(opponent)) MaybeMisbehave();
}

/// Rarely, the bot loses the connection, or does nothing in one of its turns.
void Bot::MaybeMisbehave() {
  const double when = 30 + server_.Random(120);
  const auto happens = [&](float part, auto what) {
    if (Maybe(part))
      AfterHere(when, [=, this] {
        if (doing_ == Doing::Playing) what();
      });
  };
  happens(0.03f, [this] { Lose(kLostLine); });
  happens(0.03f, [this] { Dawdle(); });
}

void Bot::OnOver(const CCWinResponse& answer) {
  if (doing_ != Doing::Playing) return;
  doing_ = Doing::Leaving;
  player_->Hear(105, answer);
  if (Maybe(who_.talk))
    AfterHere(1.5, [this] {
      if (doing_ == Doing::Leaving) Talk(kWellPlayed);
    });
  AfterHere(1 + server_.Random(3), [this] { Decide(); });
  friend_.HasPlayed(opponent_);
}

bool Bot::WantsMore() { return Who().isGentle || Maybe(0.7f); }

/// Decides about a rematch, and then requests it or waits for the opponent's request. The gentle bots, who
/// play beginners, never ask first.
void Bot::Decide() {
  if (doing_ != Doing::Leaving || std::exchange(hasDecided_, true)) return;
  const bool hasTime = wantsMore_.has_value() || Who().isGentle;
  if (!wantsMore_) wantsMore_ = WantsMore();
  if (*wantsMore_ && (asksFirst_ ? *asksFirst_ : !Who().isGentle && Maybe(0.5f))) {
    CCReMatchRequest wish;
    wish.set_user_id(Id());
    wish.set_oppo_id(opponent_);
    SendToServer(wish);
  }
  // The opponent may still be reading the result page, so the bot waits for a while. It waits longer if a
  // command has decided about the rematch, and if it is a gentle bot.
  AfterHere(*wantsMore_ ? (hasTime ? 600 : 60) : 20 + server_.Random(10), [this] { LeaveTable(); });
}

void Bot::OnWish() {
  AfterHere(0.7 + server_.Random(2), [this] {
    if (doing_ != Doing::Leaving) return;
    if (!wantsMore_) wantsMore_ = WantsMore();
    hasDecided_ = true;
    CCAcceptRequest answer;
    answer.set_user_id(Id());
    answer.set_is_accept(*wantsMore_);
    const bool goes = !*wantsMore_;
    SendToServer(answer);
    if (goes) LeaveTable();
  });
}

void Bot::LeaveTable() {
  if (doing_ != Doing::Leaving) return;
  doing_ = Doing::Nothing;
  player_.reset();
  wantsMore_.reset();
  asksFirst_.reset();
  CCQuitRoomRequest quit;
  quit.set_contest_type(mode_);
  SendToServer(quit);
}

void Bot::LeaveMatch() {
  if (doing_ != Doing::Playing) return;
  CCLeaveRoomRequest leave;
  leave.set_user_id(Id());
  leave.set_type(1);
  SendToServer(leave);
}

// ---- chat

void Bot::Talk(int phrase) {
  if (doing_ != Doing::Playing && doing_ != Doing::Leaving) return;
  lastSaid_ = phrase;
  CCChatRequest word;
  word.set_id(phrase);
  word.set_pack_id(1);  // as from a game with other packs: only the id counts
  SendToServer(word);
}

/// Says a random phrase of this type, but never the same phrase twice in a row.
void Bot::Mention(ChatType type, double soonest) {
  const auto phrases = AiChatGenerator::Phrases(type);
  if (phrases.empty()) return;
  After(soonest + server_.Random(3), [=, this] {
    const int phrase = phrases[size_t(server_.Random(int(phrases.size())))];
    if (phrase != lastSaid_) Talk(phrase);
  });
}

void Bot::OnHeard(int phrase) {
  if (Maybe(0.3f + 0.7f * who_.talk))
    Mention(AiChatGenerator::GetAnswerType(AiChatGenerator::GetType(phrase)), 1.5);
}

void Bot::OnMoment(Moment moment) {
  if (doing_ != Doing::Playing) return;
  const auto say = [this](float often, ChatType type) {
    if (Maybe(often * who_.talk)) Mention(type, 0.8);
  };
  switch (moment) {
    case Moment::OwnMiss:
      return say(0.15f, ChatType::Depress);
    case Moment::OwnFoul:
      return say(0.3f, ChatType::Depress);
    case Moment::TheirPots:
      // Some bots leave when they are sure to lose.
      if (player_->TheirBallsLeft() < 2 && player_->BallsLeft() > 6 && Maybe(0.1f * (1 - who_.talk)))
        return LeaveMatch();
      return say(0.12f, ChatType::Congratulation);
    case Moment::OwnPots:
      return say(0.04f, ChatType::Happy);
    default:
      return;
  }
}
