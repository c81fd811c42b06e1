/*
 * Runs the chat with one friend: it merges the stored messages with notes about the friend's
 * state, inserts rows that show a time, and sends what the player types. `Show` sets `friend_`,
 * which also marks the chat as open, and `Hide` clears it. In between, the owner calls `UpdateUi`
 * after each change, and the list is rebuilt only if a message or note was added or removed. The
 * notes exist only here and are lost when another chat opens.
 */
#include "social/friends/FriendChatCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/util/NameInText.h"
#include "player/friends/FriendMgr.h"
#include "player/friends/TimeText.h"
#include "ui/panel/BasePanel.h"

namespace {
// Text colors of the rows between the messages. `kQuiet` is for rows that show a time.
constexpr Color kOnline{0.502f, 1, 0.314f, 1}, kOffline{0.537f, 0.537f, 0.537f, 1},
    kQuiet{0.788f, 0.835f, 1, 1};
// 600,000 ms. A pause of exactly ten minutes adds no time row, because the comparison is strict.
constexpr int64_t kMaxPauseMs = 10 * 60 * 1000;  // after a longer pause, the chat shows the time

/// Returns whether the row shows the time of the next row. Such a row has no text.
bool IsTimeRow(const FriendChatData& line) { return line.Msg.empty(); }
}  // namespace

void FriendChatCtr::Create() {
  close->onClick.connect(*this, [this] { Hide(); });
  send->onClick.connect(*this, [this] { OnSendMsg(); });
  input->onSubmit.connect(*this, [this](const std::string&) { OnSendMsg(); });
}

void FriendChatCtr::Show(const Friend& who) {
  // Choosing the friend whose chat is already open keeps the text being typed and the notes.
  if (friend_ == who) return;
  friend_ = who;
  // Without this, the first update would report the state the friend already had when the chat
  // opened.
  lastState_ = who->Status.state;
  statusNotes_.clear();
  input->setText("");
  ShowAsInLayout(node());
  card->Show(*who);
  UpdateStateLabel();
  rows_ = BuildRows();
  // The notes were cleared above, so the messages alone are the full count that `UpdateUi`
  // compares with.
  lineCount_ = who->ChatDatas.size();
  list->Show(
      int(rows_.size()),
      [this](int i) -> std::string_view {
        const FriendChatData& line = rows_[size_t(i)];
        return IsTimeRow(line) || line.Type != FriendChatType::Normal ? "Brenn/_Mail&Friend/ChatNote"
               : line.IsSelf                                          ? "Brenn/_Mail&Friend/SelfChatItem"
                                                                      : "Brenn/_Mail&Friend/FriendChatItem";
      },
      [this](Node& row, int i) { FillRow(row, rows_[size_t(i)]); });
  list->ScrollTo(int(rows_.size()) - 1, /*instant=*/true);
  FriendMgr::Instance().MarkRead(*who);
}

void FriendChatCtr::Hide() {
  if (!friend_) return node().setActive(false);
  // Cleared before `onClosed` runs. The listener may call `UpdateUi` again, which then returns at
  // once instead of hiding the chat a second time.
  friend_ = nullptr;
  input->blur();
  node().setActive(false);
  if (onClosed) onClosed();
}

void FriendChatCtr::UpdateUi() {
  if (!friend_) return;
  if (!FriendMgr::Instance().IsFriend(friend_->UserId)) return Hide();
  // Must come before the lines are counted, so that a new note changes the count and the list is
  // rebuilt.
  AddStatusNote();
  card->Show(*friend_);
  UpdateStateLabel();
  // Compares the number of messages, not of rows. If a message arrives late, it may fill a long pause. Then
  // the row with the time disappears, and the number of rows stays the same.
  const size_t lineCount = friend_->ChatDatas.size() + statusNotes_.size();
  if (std::exchange(lineCount_, lineCount) == lineCount) return;
  rows_ = BuildRows();
  list->Refresh(int(rows_.size()));
  list->ScrollTo(int(rows_.size()) - 1);
  FriendMgr::Instance().MarkRead(*friend_);
}

void FriendChatCtr::AddStatusNote() {
  const int state = friend_->Status.state;
  // The new state is stored even if no note follows. A change that was hidden is therefore not
  // reported later, when the state becomes visible.
  if (std::exchange(lastState_, state) == state || !friend_->Status.isStateVisible) return;
  // Starting a match adds no note, but returning from it to Online does, because the stored state
  // differs.
  if (state != FriendStatus::Online && state != FriendStatus::Offline) return;
  const bool isOnline = state == FriendStatus::Online;
  statusNotes_.push_back(
      {.Msg = fmt::format("{} is {}", NameInText(friend_->Name()), isOnline ? "ONLINE" : "OFFLINE"),
       .Type = isOnline ? FriendChatType::Online : FriendChatType::Offline,
       .TimeStamp = TimeUtil::CurrentTimeMills_Server(),
       .Read = true});
}

void FriendChatCtr::UpdateStateLabel() {
  const bool isInMatch = friend_->HasVisibleState(FriendStatus::InMatch),
             isOnline = friend_->HasVisibleState(FriendStatus::Online);
  state->setText(isInMatch ? "In a match" : isOnline ? "Online" : "");
  state->color = isInMatch ? Color{1, 0.886f, 0.478f, 1} : Color{0.722f, 0.969f, 0.627f, 1};
}

std::vector<FriendChatData> FriendChatCtr::BuildRows() const {
  auto lines = friend_->ChatDatas;
  lines.insert(lines.end(), statusNotes_.begin(), statusNotes_.end());
  // The sort is stable, so messages with equal times keep their order, and a note with the same
  // time comes after them.
  std::ranges::stable_sort(lines, {}, &FriendChatData::TimeStamp);
  std::vector<FriendChatData> rows;
  for (FriendChatData& line : lines) {
    // `rows.back()` is the previous message or note here. Lines at minutes 0, 5 and 16 get a time
    // row before the first and the third, since 16 - 5 = 11 > 10.
    if (rows.empty() || line.TimeStamp - rows.back().TimeStamp > kMaxPauseMs)
      rows.push_back({.TimeStamp = line.TimeStamp, .Read = true});
    rows.push_back(std::move(line));
  }
  return rows;
}

void FriendChatCtr::FillRow(Node& row, const FriendChatData& line) const {
  // The rows for notes and times have their label at "text", the message bubbles at "bubble/text".
  Label& text = *(row.find("text") ? row.find("text") : row.find("bubble/text"))->get<Label>();
  text.setText(IsTimeRow(line) ? TimeText::Day(line.TimeStamp) + ", " + TimeText::Clock(line.TimeStamp)
                               : line.Msg);
  if (IsTimeRow(line) || line.Type != FriendChatType::Normal)
    text.color = IsTimeRow(line) ? kQuiet : line.Type == FriendChatType::Online ? kOnline : kOffline;
}

void FriendChatCtr::OnSendMsg() {
  const std::string line = input->text();
  // Also done for an empty line, so the player can go on typing after pressing the button.
  input->focus();
  if (line.empty()) return;
  input->setText("");
  FriendMgr::Instance().SendMessage(*friend_, line);
}
