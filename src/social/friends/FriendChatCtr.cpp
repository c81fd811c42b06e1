#include "social/friends/FriendChatCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "player/friends/FriendMgr.h"
#include "player/friends/TimeText.h"
#include "ui/panel/BasePanel.h"

namespace {
constexpr Color kOnline{0.502f, 1, 0.314f, 1}, kOffline{0.537f, 0.537f, 0.537f, 1},
    kQuiet{0.788f, 0.835f, 1, 1};
constexpr int64_t kPause = 10 * 60 * 1000;  // ms; after a longer pause, the chat shows the time

/// Returns whether the row shows the time of the next row. Such a row has no text.
bool IsTime(const FriendChatData& line) { return line.Msg.empty(); }
}  // namespace

void FriendChatCtr::Create() {
  close->onClick.connect(*this, [this] { Hide(); });
  send->onClick.connect(*this, [this] { OnSendMsg(); });
  input->onSubmit.connect(*this, [this](const std::string&) { OnSendMsg(); });
}

void FriendChatCtr::Show(const Friend& with) {
  if (with_ == with) return;
  with_ = with;
  lastState_ = with->Status.state;
  comings_.clear();
  input->setText("");
  ShowAsLaidOut(node());
  card->Show(*with);
  ShowState();
  rows_ = Lines();
  said_ = with->ChatDatas.size();
  list->Show(
      int(rows_.size()),
      [this](int i) -> std::string_view {
        const FriendChatData& line = rows_[size_t(i)];
        return IsTime(line) || line.Type != FriendChatType::Normal ? "Brenn/_Mail&Friend/ChatNote"
               : line.IsSelf                                       ? "Brenn/_Mail&Friend/SelfChatItem"
                                                                   : "Brenn/_Mail&Friend/FriendChatItem";
      },
      [this](Node& row, int i) { FillLine(row, rows_[size_t(i)]); });
  list->ScrollTo(int(rows_.size()) - 1, true);
  FriendMgr::Instance().MarkRead(*with);
}

void FriendChatCtr::Hide() {
  if (!with_) return node().setActive(false);
  with_ = nullptr;
  input->blur();
  node().setActive(false);
  if (onClosed) onClosed();
}

void FriendChatCtr::UpdateUi() {
  if (!with_) return;
  if (!FriendMgr::Instance().IsFriend(with_->UserId)) return Hide();
  NoteState();
  card->Show(*with_);
  ShowState();
  // Compares the number of messages, not of rows: a late message may replace a row that shows a time.
  const size_t said = with_->ChatDatas.size() + comings_.size();
  if (std::exchange(said_, said) == said) return;
  rows_ = Lines();
  list->Refresh(int(rows_.size()));
  list->ScrollTo(int(rows_.size()) - 1);
  FriendMgr::Instance().MarkRead(*with_);
}

void FriendChatCtr::NoteState() {
  const int state = with_->Status.state;
  if (std::exchange(lastState_, state) == state || !with_->Status.isShown) return;
  if (state != FriendStatus::Online && state != FriendStatus::Offline) return;
  const bool here = state == FriendStatus::Online;
  comings_.push_back({fmt::format("{} is {}", with_->Name(), here ? "ONLINE" : "OFFLINE"), false,
                      here ? FriendChatType::Online : FriendChatType::Offline,
                      TimeUtil::CurrentTimeMills_Server(), true});
}

void FriendChatCtr::ShowState() {
  const bool inMatch = with_->IsSeen(FriendStatus::InMatch), here = with_->IsSeen(FriendStatus::Online);
  state->setText(inMatch ? "In a match" : here ? "Online" : "");
  state->color = inMatch ? Color{1, 0.886f, 0.478f, 1} : Color{0.722f, 0.969f, 0.627f, 1};
}

std::vector<FriendChatData> FriendChatCtr::Lines() const {
  auto lines = with_->ChatDatas;
  lines.insert(lines.end(), comings_.begin(), comings_.end());
  std::ranges::stable_sort(lines, {}, &FriendChatData::TimeStamp);
  std::vector<FriendChatData> rows;
  for (FriendChatData& line : lines) {
    if (rows.empty() || line.TimeStamp - rows.back().TimeStamp > kPause)
      rows.push_back({.TimeStamp = line.TimeStamp, .Read = true});
    rows.push_back(std::move(line));
  }
  return rows;
}

void FriendChatCtr::FillLine(Node& row, const FriendChatData& line) const {
  Label& text = *(row.find("text") ? row.find("text") : row.find("bubble/text"))->get<Label>();
  text.setText(IsTime(line) ? TimeText::Day(line.TimeStamp) + ", " + TimeText::Clock(line.TimeStamp)
                            : line.Msg);
  if (IsTime(line) || line.Type != FriendChatType::Normal)
    text.color = IsTime(line) ? kQuiet : line.Type == FriendChatType::Online ? kOnline : kOffline;
}

void FriendChatCtr::OnSendMsg() {
  const std::string line = input->text();
  input->focus();
  if (line.empty()) return;
  input->setText("");
  FriendMgr::Instance().SendMessage(*with_, line);
}
