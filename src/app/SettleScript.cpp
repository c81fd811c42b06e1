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
bool IsAtTable() { return GameData::Instance().poolData.isNetVs && CanTouch("Hud/chat"); }
bool IsHome() { return CanTouch("Menu/bottom/settings") && !findShown("Menu/top/connect"); }

/// Presses the back key, or any button that closes or continues something, like a player who doesn't read.
void Press() {
  static constexpr std::string_view kWays[] = {
      "close",   "ok",   "cancel", "later", "no",   "done", "leave", "claim",   "yes", "back",   "try",
      "collect", "stay", "next",   "skip",  "btn1", "btn2", "start", "offline", "bg",  "connect"};
  if (randomNumbers().range(0, 2) == 0 && !CanTouch("Menu/bottom/settings")) return touch().key("back");
  const bool mayLeave = !findShown("ExitDlg/Content");  // "leave" may end a match, but not the game
  std::vector<Vec2> found;
  for (float y = 10; y < 480; y += 20)
    for (float x = 10; x < 480 * surfaceSize().x / surfaceSize().y; x += 20) {
      const Vec2 at = Vec2(x, y) * (surfaceSize().y / 480);
      const Widget* widget = touch().widgetAt(at);
      for (const Node* node = widget ? &widget->node() : nullptr; node; node = node->parent()) {
        if (std::ranges::count(kWays, node->name()) > 0 && (mayLeave || node->name() != "leave"))
          found.push_back(at);
        if (node->get<Button>())
          break;  // the names of its parents don't count: a cue's other side is called "back"
      }
    }
  if (found.empty()) return;
  const Vec2 at = found[size_t(randomNumbers().range(0, int(found.size())))];
  touch().fingerDown(at);
  touch().fingerUp(at);
}

/// Returns what the player has and does, in the words of tests/server/features/PlayerState.cpp. Adds the
/// balances that the menu shows.
std::string ListPlayerState() {
  const auto& player = GameData::Instance().playerData;
  const auto& own = GameData::Instance().assetData;
  const auto& settings = GameData::Instance().settingData;
  std::string words = IsAtTable() ? "playing" : "free";
  const auto add = [&words](const char* word, const auto&... parts) {
    std::string text = word;
    ((text += fmt::format(".{}", parts)), ...);
    std::ranges::replace(text, ' ', '_');
    words += " " + text;
  };
  const auto shown = [&](const char* word, const char* path) {
    Node* node = findShown(path);
    if (!node || !IsHome()) return;
    words += std::string(" ") + word + ".";
    for (const char sign : textOf(*node))
      if (std::isdigit(uint8_t(sign))) words += sign;
  };
  add("coins", player.coin);
  shown("coins", "Menu/top/coins/amount");
  add("gems", player.gem);
  shown("gems", "Menu/top/gems/amount");
  add("pieces", player.cuePieceNum);
  add("exp", player.exp);
  for (const auto& [id, cue] : own.cues) add("cue", cue.id, cue.level, cue.durability, int(cue.autoCharge));
  for (const auto& [id, table] : own.tables) add("table", table.id);
  for (const auto& [id, box] : own.boxes)
    if (box.num > 0) add("box", box.id, box.num);
  for (const auto& [id, piece] : own.framgents)
    if (piece.num > 0) add("piece", piece.id, piece.num);
  for (const int id : own.avatarIds) add("picture", id);
  for (const int id : own.avatarFrameIds) add("frame", id);

  add("uses", player.cue_id, player.table_id);
  add("name", player.name);
  add("face", player.avatar_id, player.AvatarFrameId);
  add("country", player.region);
  add("linked", int(player.IsFacebookIdValid()));
  add("settings", int(settings.AllowAddAsFriend), int(settings.ShowOnlineStatusToFriends));
  add("prizes", player.other_data.prized_state);
  for (const auto& [id, award] : GameData::Instance().achData.achs)
    if (award.num > 0 || award.state > 0) add("award", award.id, award.state, award.num);

  const auto& people = FriendMgr::Instance();
  for (const Friend& one : people.Friends()) {
    add("friend", one->UserId);
    if (!one->CanSendGift()) add("thanked", one->UserId);
  }
  for (const auto& request : people.Requests()) add("asks", request.player.id);
  for (const auto* mails : {&MailBox::Instance().Messages(), &MailBox::Instance().Gifts()})
    for (const MailPtr& mail : *mails)  // the server deletes expired mails at once
      if (!mail->IsExpired()) add("letter", mail->CreateTime, mail->Status);

  for (const int id :
       {Var::DAILY_EVENT_ID, Var::CUR_FESTIVAL_ACTIVITY_ID, Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0}) {
    const auto& activity = ActivityState::Of(id);
    if (!activity.IsListed()) continue;
    add("runs", id);
    for (const int type : {Var::ITEM_TYPE_HAMPER_COIN, Var::FESTIVAL_ITEM_TYPE_COIN,
                           Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, Var::FESTIVAL_ITEM_TYPE_ALPHABET})
      for (int good = 0; good < int(Var::CUR_LETTES.size()); ++good)
        if (const int64_t num = activity.AmountOf(type, good)) add("goods", id, type, good, num);
    for (const auto& task : activity.DailyTasks()) add("task", task.id);
    for (const auto& row : ActivityExchangeData::Datas())
      if (const int times = activity.TimesExchanged(row.m_Id)) add("prize", row.m_Id, times);
  }
  return words;
}

class Settle {
 public:
  explicit Settle(Script::Command order) : order_(std::move(order)) {}

  Result Step(Script::Call& call) {
    constexpr double kTimeout = 240, kCalm = 4, kSeated = 30;  // s
    if (call.isFirstStep) {
      next_ = 0;
      calm_ = apart_ = -1;
      asks_ = leaves_ = false;
      wrong_ = "there is no way home";
    }
    if (asks_) {
      const Result answer = order_(call);
      if (answer == Result::Running) return answer;
      asks_ = false;
      next_ = call.elapsed + 1;
      wrong_ = call.error;
      if (answer == Result::Done && !IsAtTable()) return answer;
      leaves_ |= answer == Result::Done;
      // A difference may only be late. But if the server has the player in a match, the game must be there
      // soon.
      if (wrong_.find("playing") == wrong_.npos)
        apart_ = -1;
      else if (apart_ < 0)
        apart_ = call.elapsed;
    }
    if (call.elapsed < next_) return Result::Running;
    if (call.elapsed > kTimeout || (apart_ >= 0 && call.elapsed > apart_ + kSeated) || loggedErrorCount() > 0)
      return call.error = wrong_ + "\n" + printTree(), Result::Failed;
    // The next login will tell whether the match still runs.
    if (IsAtTable() && !NetMgr::Instance().IsConnected()) {
      calm_ = apart_ = -1;
      return Result::Running;
    }
    if (!IsHome() && (leaves_ || !IsAtTable())) {
      Press();
      calm_ = apart_ = -1;
      next_ = call.elapsed + 0.7;
      return Result::Running;
    }
    if (calm_ < 0) calm_ = call.elapsed;
    if (call.elapsed < calm_ + kCalm) return Result::Running;
    call.argumentText = "holds " + ListPlayerState();
    asks_ = true;
    return Result::Running;
  }

 private:
  Script::Command order_;
  double next_ = 0, calm_ = -1, apart_ = -1;  ///< apart: the game is in the menu, the server has a match
  bool asks_ = false, leaves_ = false;
  std::string wrong_;
};

}  // namespace

void addHomeScript() {
  Script::add("home", [next = 0.0](Script::Call& call) mutable {
    constexpr double kTimeout = 30;  // s
    if (CanTouch("Menu/main/strip")) return Result::Done;
    if (call.elapsed > kTimeout) return call.error = "there is no way home\n" + printTree(), Result::Failed;
    if (call.isFirstStep) next = 0;
    if (call.elapsed < next) return Result::Running;
    Press();
    next = call.elapsed + 0.7;
    return Result::Running;
  });
}

Script::Command settleWith(Script::Command order) {
  return [settle = Settle(std::move(order))](Script::Call& call) mutable {
    const Result result = settle.Step(call);
    preventQuit(result == Result::Running);
    return result;
  };
}

Script::Command chosenWith(Script::Command order) {
  return [order](Script::Call& call) {
    if (call.isFirstStep) call.argumentText = "chosen " + ListPlayerState();
    return order(call);
  };
}
