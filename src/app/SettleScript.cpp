#include "app/SettleScript.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <string_view>
#include <vector>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AchData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/App.h"
#include "engine/play/Shown.h"
#include "engine/scene/Node.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Widget.h"
#include "events/activity/ActivityState.h"
#include "net/NetMgr.h"
#include "player/friends/FriendMgr.h"
#include "social/mail/MailBox.h"

namespace {

using Result = Script::Result;

bool CanTouch(const char* path) {
  Node* node = findShown(path);
  return node && canTouch(*node);
}
bool IsInOnlineMatch() { return GameData::Instance().poolData.isNetVs && CanTouch("Hud/chat"); }
bool CanTouchMenu() { return CanTouch("Menu/bottom/settings"); }
/// The menu's button "connect" is only visible while the game is offline.
bool IsInOnlineMenu() { return CanTouchMenu() && !findShown("Menu/top/connect"); }

constexpr double kPressInterval = 0.7;  // s between two calls of PressWayOut

/// Presses the back key, or a random button that closes or continues something, like a player who doesn't
/// read.
void PressWayOut() {
  static constexpr std::string_view kButtonNames[] = {
      "close",   "ok",   "cancel", "later", "no",   "done", "leave", "claim",   "yes", "back",   "try",
      "collect", "stay", "next",   "skip",  "btn1", "btn2", "start", "offline", "bg",  "connect"};
  if (randomNumbers().range(0, 2) == 0 && !CanTouchMenu()) return touch().key("back");
  const bool mayLeave = !findShown("ExitDlg/Content");  // "leave" may end a match, but not the game
  std::vector<Vec2> points;
  constexpr float kGridStep = 20;  // design units; smaller than any button
  for (float y = kGridStep / 2; y < UIRoot::kScreenHeight; y += kGridStep)
    for (float x = kGridStep / 2; x < UIRoot::screenWidth(); x += kGridStep) {
      const Vec2 point = Vec2(x, y) * pixelsPerUnit();
      const Widget* widget = touch().widgetAt(point);
      for (const Node* node = widget ? &widget->node() : nullptr; node; node = node->parent()) {
        if (std::ranges::count(kButtonNames, node->name()) > 0 && (mayLeave || node->name() != "leave"))
          points.push_back(point);
        // Parents of a button don't count: the back of a cue's card is also named "back".
        if (node->get<Button>()) break;
      }
    }
  if (points.empty()) return;
  const Vec2 point = points[size_t(randomNumbers().range(0, int(points.size())))];
  touch().fingerDown(point);
  touch().fingerUp(point);
}

/// Returns the player's state as words, such as "coins.500". PlayerState.cpp of the test server makes the
/// same words from its own data. The balances that the menu shows are added, too: they must be the same as
/// the stored balances.
std::string ListPlayerState() {
  const auto& player = GameData::Instance().playerData;
  const auto& assets = GameData::Instance().assetData;
  const auto& settings = GameData::Instance().settingData;
  std::string state = IsInOnlineMatch() ? "playing" : "free";
  const auto addEntry = [&state](const char* name, const auto&... values) {
    std::string text = name;
    ((text += fmt::format(".{}", values)), ...);
    std::ranges::replace(text, ' ', '_');
    state += " " + text;
  };
  const auto addShownNumber = [&](const char* name, const char* path) {
    Node* node = findShown(path);
    if (!node || !IsInOnlineMenu()) return;
    state += std::string(" ") + name + ".";
    for (const char character : textOf(*node))
      if (std::isdigit(uint8_t(character))) state += character;
  };
  addEntry("coins", player.coin);
  addShownNumber("coins", "Menu/top/coins/amount");
  addEntry("gems", player.gem);
  addShownNumber("gems", "Menu/top/gems/amount");
  addEntry("pieces", player.cuePieceNum);
  addEntry("exp", player.exp);
  for (const auto& [id, cue] : assets.cues)
    addEntry("cue", cue.id, cue.level, cue.durability, int(cue.autoCharge));
  for (const auto& [id, table] : assets.tables) addEntry("table", table.id);
  for (const auto& [id, box] : assets.boxes)
    if (box.num > 0) addEntry("box", box.id, box.num);
  for (const auto& [id, piece] : assets.framgents)
    if (piece.num > 0) addEntry("piece", piece.id, piece.num);
  for (const int id : assets.avatarIds) addEntry("avatar", id);
  for (const int id : assets.avatarFrameIds) addEntry("avatar_frame", id);

  addEntry("selected", player.cue_id, player.table_id);
  addEntry("name", player.name);
  addEntry("profile_image", player.avatar_id, player.AvatarFrameId);
  addEntry("country", player.region);
  addEntry("linked", int(player.IsFacebookIdValid()));
  addEntry("settings", int(settings.AllowAddAsFriend), int(settings.ShowOnlineStatusToFriends));
  addEntry("prizes", player.other_data.prized_state);
  for (const auto& [id, award] : GameData::Instance().achData.achs)
    if (award.num > 0 || award.state > 0) addEntry("award", award.id, award.state, award.num);

  const auto& friends = FriendMgr::Instance();
  for (const Friend& entry : friends.Friends()) {
    addEntry("friend", entry->UserId);
    if (!entry->CanSendGift()) addEntry("gift_sent", entry->UserId);
  }
  for (const auto& request : friends.Requests()) addEntry("friend_request", request.player.id);
  for (const auto* mails : {&MailBox::Instance().Messages(), &MailBox::Instance().Gifts()})
    for (const MailPtr& mail : *mails)  // the server deletes expired mails at once
      if (!mail->IsExpired()) addEntry("mail", mail->CreateTime, mail->Status);

  for (const int id :
       {Var::DAILY_EVENT_ID, Var::CUR_FESTIVAL_ACTIVITY_ID, Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0}) {
    const auto& activity = ActivityState::Of(id);
    if (!activity.IsListed()) continue;
    addEntry("event", id);
    for (const int type : {Var::ITEM_TYPE_HAMPER_COIN, Var::FESTIVAL_ITEM_TYPE_COIN,
                           Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, Var::FESTIVAL_ITEM_TYPE_ALPHABET})
      for (int goodsId = 0; goodsId < int(Var::CUR_LETTES.size()); ++goodsId)
        if (const int64_t count = activity.AmountOf(type, goodsId))
          addEntry("goods", id, type, goodsId, count);
    for (const auto& task : activity.DailyTasks()) addEntry("task", task.id);
    for (const auto& row : ActivityExchangeData::Datas())
      if (const int times = activity.TimesExchanged(row.m_Id)) addEntry("prize", row.m_Id, times);
  }
  return state;
}

/// The command `settle`: returns to the menu, waits until no more press is needed for some seconds, then lets
/// the test server compare its data with the game's.
class Settle {
 public:
  explicit Settle(Script::Command runServerCommand) : runServerCommand_(std::move(runServerCommand)) {}

  Result Step(Script::Call& call) {
    // Seconds
    constexpr double kTimeout = 240;
    constexpr double kCalmTime = 4;           // without a press before the data is compared
    constexpr double kMaxMatchMismatch = 30;  // until the game and the server must agree whether a match runs
    constexpr double kRetryPause = 1;         // after a comparison that found differences
    if (call.isFirstStep) {
      nextActionAt_ = 0;
      calmSince_ = matchMismatchSince_ = -1;
      isComparing_ = mayLeaveMatch_ = false;
      error_ = "there is no way home";
    }
    if (isComparing_) {
      const Result result = runServerCommand_(call);
      if (result == Result::Running) return result;
      isComparing_ = false;
      nextActionAt_ = call.elapsed + kRetryPause;
      error_ = call.error;
      // If the data agrees during a match, the player may leave the match. The menu then needs another
      // comparison.
      if (result == Result::Done && !IsInOnlineMatch()) return result;
      if (result == Result::Done) mayLeaveMatch_ = true;
      // The data may differ only because a message hasn't arrived yet. But the game and the server must soon
      // agree whether the player is in a match. If they don't, the error contains the word "playing".
      if (error_.find("playing") == error_.npos)
        matchMismatchSince_ = -1;
      else if (matchMismatchSince_ < 0)
        matchMismatchSince_ = call.elapsed;
    }
    if (call.elapsed < nextActionAt_) return Result::Running;
    const bool hasMatchMismatch =
        matchMismatchSince_ >= 0 && call.elapsed > matchMismatchSince_ + kMaxMatchMismatch;
    if (call.elapsed > kTimeout || hasMatchMismatch || loggedErrorCount() > 0) {
      call.error = error_ + "\n" + printTree();
      return Result::Failed;
    }
    // The next login tells the game whether the match still runs.
    if (IsInOnlineMatch() && !NetMgr::Instance().IsConnected()) {
      calmSince_ = matchMismatchSince_ = -1;
      return Result::Running;
    }
    if (!IsInOnlineMenu() && (mayLeaveMatch_ || !IsInOnlineMatch())) {
      PressWayOut();
      calmSince_ = matchMismatchSince_ = -1;
      nextActionAt_ = call.elapsed + kPressInterval;
      return Result::Running;
    }
    if (calmSince_ < 0) calmSince_ = call.elapsed;
    if (call.elapsed < calmSince_ + kCalmTime) return Result::Running;
    // The test server's command `holds` compares these words with the server's data.
    call.argumentText = "holds " + ListPlayerState();
    isComparing_ = true;
    return Result::Running;
  }

 private:
  Script::Command runServerCommand_;
  // Seconds since the command began; -1: not set
  double nextActionAt_ = 0;
  double calmSince_ = -1;           // since when nothing has to be pressed any more
  double matchMismatchSince_ = -1;  // since when the game and the server disagree whether a match runs
  bool isComparing_ = false;        // the test server hasn't answered yet
  bool mayLeaveMatch_ = false;      // the game and the server agreed during the match
  std::string error_;
};

}  // namespace

void addHomeScript() {
  Script::add("home", [nextPressAt = 0.0](Script::Call& call) mutable {
    constexpr double kTimeout = 30;  // s
    if (CanTouch("Menu/main/strip")) return Result::Done;
    if (call.elapsed > kTimeout) {
      call.error = "there is no way home\n" + printTree();
      return Result::Failed;
    }
    if (call.isFirstStep) nextPressAt = 0;
    if (call.elapsed < nextPressAt) return Result::Running;
    PressWayOut();
    nextPressAt = call.elapsed + kPressInterval;
    return Result::Running;
  });
}

Script::Command settleWith(Script::Command runServerCommand) {
  return [settle = Settle(std::move(runServerCommand))](Script::Call& call) mutable {
    const Result result = settle.Step(call);
    preventQuit(result == Result::Running);  // a random press may hit the exit button
    return result;
  };
}

Script::Command chosenWith(Script::Command runServerCommand) {
  return [runServerCommand](Script::Call& call) {
    if (call.isFirstStep) call.argumentText = "chosen " + ListPlayerState();
    return runServerCommand(call);
  };
}
