#include "server/bots/Bot.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/core/Room.h"

namespace {
constexpr double kReconnectTime = 10, kSearchTime = 10, kExpectTime = 60;  // s
constexpr int kWellPlayed = 6;                                             // row of ChatPack
}  // namespace

Bot::Bot(TestServer& server, const BotProfile& profile, std::shared_ptr<Account> account)
    : server_(server), profile_(profile), account_(std::move(account)), friend_(server, *this) {
  account_->isBot = true;
}

// ---- like a game

void Bot::SendToServer(int code, const google::protobuf::Message& message) {
  if (const auto body = Encode(message)) server_.Receive(*this, code, *body);
}

void Bot::After(double seconds, std::function<void()> call) {
  server_.clock.AfterPause(seconds,
                           [bot = weak_from_this(), session = sessionNumber_, call = std::move(call), this] {
                             if (const auto self = bot.lock(); self && sessionNumber_ == session) call();
                           });
}

void Bot::AfterInMatch(double seconds, std::function<void()> call) {
  After(seconds, [this, call = std::move(call), match = matchNumber_] {
    if (matchNumber_ == match) call();
  });
}

void Bot::LogIn() {
  if (IsOnline()) return;
  ++sessionNumber_;
  CCLoginRequest login;
  login.set_user_id(Id());
  constexpr int kKnownAccount = 0;
  login.set_type(kKnownAccount);
  login.set_token(account_->token);
  SendToServer(login);
}

void Bot::LogOut() {
  // Also for a bot that is offline: if it has lost the connection, this cancels its planned login.
  ++sessionNumber_;
  if (!IsOnline()) return;
  player_.reset();
  activity_ = Activity::Nothing;
  server_.OnDisconnected(*this);
  account = nullptr;  // the bot is offline now; `account_` stays
}

void Bot::SetOnline(bool isOnline) {
  isCommanded_ = true;
  isOnline ? BecomeFree() : LogOut();
}

void Bot::SetMatchExpected(bool isExpected) {
  if (isExpected) {
    if (activity_ == Activity::Nothing) activity_ = Activity::Expecting;
    After(kExpectTime, [this] { SetMatchExpected(false); });
  } else if (activity_ == Activity::Expecting) {
    activity_ = Activity::Nothing;
  }
}

void Bot::LoseConnection(double seconds) {
  LogOut();
  After(seconds, [this] { LogIn(); });
}

void Bot::BecomeFree() {
  LogIn();
  const auto opponent = server_.Find(opponentId_);
  if (activity_ == Activity::Playing && opponent && opponent->isBot) LeaveMatch();
  LeaveTable();
  StopSearch();
}

void Bot::SkipNextTurn() {
  if (player_) player_->skipsNextTurn = true;
}

void Bot::Search(int mode) {
  const auto* modeData = VsModeData::GetVsModeDataById(mode);
  if (!IsFree() || !modeData) return;
  // Bots always have enough coins: at least three times the fee. The fee of an "all in" mode is -1.
  account_->player.set_coin(
      std::max(account_->player.coin(), 3 * int64_t(std::max(modeData->m_EntryFee, 1000))));
  activity_ = Activity::Searching;
  mode_ = mode;
  CCMatchRequest request;
  request.set_user_id(Id());
  request.set_contest_type(mode);
  SendToServer(request);
  After(kSearchTime, [this, search = ++searchNumber_] {
    if (searchNumber_ == search) StopSearch();
  });
}

void Bot::StopSearch() {
  if (activity_ != Activity::Searching) return;
  activity_ = Activity::Nothing;
  CCMatchQuitRequest quit;
  quit.set_user_id(Id());
  quit.set_contest_type(mode_);
  SendToServer(quit);
}

void Bot::Send(int code, const google::protobuf::Message& message) {
  switch (code) {
    case CodeOf<CCLoginResponse>:
      return OnLogin(dynamic_cast<const CCLoginResponse&>(message));
    case CodeOf<CCNewMatchResponse>:
      return OnMatch(dynamic_cast<const CCNewMatchResponse&>(message));
    case CodeOf<CCWinResponse>:
      return OnMatchOver(dynamic_cast<const CCWinResponse&>(message));
    case CodeOf<CCChatResponse>:
      return OnPhrase(dynamic_cast<const CCChatResponse&>(message).id());
    case CodeOf<CCReMatchResponse>:
      return OnRematchRequest();
    case Room::kRematchRefused:
      if (activity_ == Activity::Leaving) LeaveTable();
      return;
    case CodeOf<CCMatchConfirmResponse>: {
      CCMatchConfirmRequest confirmation;
      confirmation.set_id(Id());
      confirmation.set_contest_type(mode_);
      return SendToServer(confirmation);
    }
  }
  friend_.Handle(code, message);
  if (player_) player_->Handle(code, message);
}

// ---- a match

void Bot::OnLogin(const CCLoginResponse& answer) {
  friend_.OnLogin();
  const auto& match = answer.other().cur_play_game_state();
  constexpr int kMatchContinues = 0;
  if (!match.has_pvp_state() || match.state() != kMatchContinues) return;
  EnterMatch(match.pvp_state().oppo(), match.room_type());
  player_->Resume(match.pvp_state().syncdata());
}

void Bot::OnMatch(const CCNewMatchResponse& answer) {
  activity_ = Activity::Nothing;
  if (!answer.has_opponent_info()) return;  // the server has found no opponent
  EnterMatch(answer.opponent_info(), answer.room_type());
  if (HappensWithChance(profile_.chattiness)) SendPhraseLater(ChatType::Greeting, /*minSeconds=*/1);
  player_->Begin(answer.sync_data());
}

void Bot::EnterMatch(const CCPlayer& opponent, int mode) {
  activity_ = Activity::Playing;
  ++matchNumber_;
  mode_ = mode;
  opponentId_ = opponent.id();
  lastPhrase_ = -1;
  hasDecidedRematch_ = false;
  BotPlayer::Environment environment;
  environment.send = [this](int code, auto& message) { SendToServer(code, message); };
  environment.after = [this](double seconds, auto call) { After(seconds, std::move(call)); };
  environment.now = [this] { return server_.Now(); };
  player_ = std::make_unique<BotPlayer>(std::move(environment), account_->player, opponent, mode,
                                        profile_.style, server_.randomNumbers());
  player_->onMoment = [this](Moment moment) { OnMoment(moment); };
  if (!IsNewcomer(opponent)) MaybeMisbehave();
}

/// Rarely, the bot loses the connection, or does nothing in one of its turns.
void Bot::MaybeMisbehave() {
  const double seconds = 30 + server_.Random(120);
  const auto maybeLater = [&](float chance, auto call) {
    if (HappensWithChance(chance))
      AfterInMatch(seconds, [=, this] {
        if (activity_ == Activity::Playing) call();
      });
  };
  maybeLater(0.03f, [this] { LoseConnection(kReconnectTime); });
  maybeLater(0.03f, [this] { SkipNextTurn(); });
}

void Bot::OnMatchOver(const CCWinResponse& answer) {
  if (activity_ != Activity::Playing) return;
  activity_ = Activity::Leaving;
  player_->Handle(CodeOf<CCWinResponse>, answer);
  if (HappensWithChance(profile_.chattiness))
    AfterInMatch(1.5, [this] {
      if (activity_ == Activity::Leaving) SendPhrase(kWellPlayed);
    });
  AfterInMatch(1 + server_.Random(3), [this] { DecideRematch(); });
  friend_.OnMatchOver(opponentId_);
}

bool Bot::WantsRematch() { return Profile().isGentle || HappensWithChance(0.7f); }

/// Decides about a rematch, and then requests it or waits for the opponent's request. The gentle bots, which
/// play against beginners, only request it on command.
void Bot::DecideRematch() {
  if (activity_ != Activity::Leaving || std::exchange(hasDecidedRematch_, true)) return;
  // `wantsRematch_` already has a value if a command has set it, or if this match was a rematch. Then the bot
  // waits longer for the opponent's request.
  const bool waitsLonger = wantsRematch_.has_value() || Profile().isGentle;
  if (!wantsRematch_) wantsRematch_ = WantsRematch();
  const bool wantsRematch = *wantsRematch_;  // SendToServer may call LeaveTable, which resets `wantsRematch_`
  const auto requestsFirst = [this] { return !Profile().isGentle && HappensWithChance(0.5f); };
  if (wantsRematch && (requestsRematchFirst_ ? *requestsRematchFirst_ : requestsFirst())) {
    CCReMatchRequest request;
    request.set_user_id(Id());
    request.set_oppo_id(opponentId_);
    SendToServer(request);
  }
  // The opponent may still be reading the result page, so the bot doesn't leave at once.
  const int secondsAtTable = !wantsRematch ? 20 + server_.Random(10) : waitsLonger ? 600 : 60;
  AfterInMatch(secondsAtTable, [this] { LeaveTable(); });
}

void Bot::OnRematchRequest() {
  AfterInMatch(0.7 + server_.Random(2), [this] {
    if (activity_ != Activity::Leaving) return;
    if (!wantsRematch_) wantsRematch_ = WantsRematch();
    hasDecidedRematch_ = true;
    CCAcceptRequest answer;
    answer.set_user_id(Id());
    answer.set_is_accept(*wantsRematch_);
    const bool leaves = !*wantsRematch_;  // SendToServer may call LeaveTable, which resets `wantsRematch_`
    SendToServer(answer);
    if (leaves) LeaveTable();
  });
}

void Bot::LeaveTable() {
  if (activity_ != Activity::Leaving) return;
  activity_ = Activity::Nothing;
  player_.reset();
  wantsRematch_.reset();
  requestsRematchFirst_.reset();
  CCQuitRoomRequest quit;
  quit.set_contest_type(mode_);
  SendToServer(quit);
}

void Bot::LeaveMatch() {
  if (activity_ != Activity::Playing) return;
  CCLeaveRoomRequest leave;
  leave.set_user_id(Id());
  leave.set_type(1);  // the only type
  SendToServer(leave);
}

// ---- chat

void Bot::SendPhrase(int phrase) {
  if (activity_ != Activity::Playing && activity_ != Activity::Leaving) return;
  lastPhrase_ = phrase;
  CCChatRequest request;
  request.set_id(phrase);
  request.set_pack_id(1);  // any number: the opponent's game only uses the phrase's id
  SendToServer(request);
}

/// Sends a random phrase of this type, but never the same phrase twice in a row.
void Bot::SendPhraseLater(ChatType type, double minSeconds) {
  const auto phrases = AiChatGenerator::Phrases(type);
  if (phrases.empty()) return;
  After(minSeconds + server_.Random(3), [=, this] {
    const int phrase = phrases[size_t(server_.Random(int(phrases.size())))];
    if (phrase != lastPhrase_) SendPhrase(phrase);
  });
}

void Bot::OnPhrase(int phrase) {
  const ChatType answer = AiChatGenerator::GetAnswerType(AiChatGenerator::GetType(phrase));
  if (HappensWithChance(0.3f + 0.7f * profile_.chattiness)) SendPhraseLater(answer, /*minSeconds=*/1.5);
}

void Bot::OnMoment(Moment moment) {
  if (activity_ != Activity::Playing) return;
  const auto say = [this](float chance, ChatType type) {
    if (HappensWithChance(chance * profile_.chattiness)) SendPhraseLater(type, /*minSeconds=*/0.8);
  };
  switch (moment) {
    case Moment::BotMisses:
      return say(0.15f, ChatType::Depress);
    case Moment::BotFouls:
      return say(0.3f, ChatType::Depress);
    case Moment::OpponentPots:
      // Some quiet bots leave when they are almost sure to lose.
      if (player_->OpponentBallsLeft() < 2 && player_->BallsLeft() > 6 &&
          HappensWithChance(0.1f * (1 - profile_.chattiness)))
        return LeaveMatch();
      return say(0.12f, ChatType::Congratulation);
    case Moment::BotPots:
      return say(0.04f, ChatType::Happy);
    default:
      return;
  }
}
