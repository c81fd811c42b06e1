#include "social/mail/MailBox.h"

#include <algorithm>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "net/TakePlayer.h"
#include "player/friends/FriendMgr.h"
#include "proto/mail.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

constexpr float OverTimeTime = 12;  // s
constexpr const char* kNoAnswer = "Nothing is lost. Please check your network.";

std::vector<int64_t> TimesOf(const std::vector<MailPtr>& mails) {
  std::vector<int64_t> times;
  for (const MailPtr& mail : mails) times.push_back(mail->CreateTime);
  return times;
}

/// Adds `more` to `sum`, which has a single entry for each item.
void AddUp(std::vector<RewardItem1>& sum, const std::vector<RewardItem1>& more) {
  for (const RewardItem1& thing : more) {
    const auto same = std::ranges::find_if(
        sum, [&](const RewardItem1& one) { return one.Type == thing.Type && one.Id == thing.Id; });
    if (same == sum.end()) {
      sum.push_back(thing);
    } else {
      same->Num += thing.Num;
      same->PreNum += thing.PreNum;
    }
  }
}

/// Returns the dialog that waits for attachments; null if it shows other rewards. If the player has closed
/// it, its functions do nothing, and the player still gets the attachments.
UniverseDlgCtr* Waiting() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  UniverseDlgCtr* dialog = dialogs ? dialogs->loaded<UniverseDlgCtr>() : nullptr;
  return dialog && dialog->IsEmpty() ? dialog : nullptr;
}

}  // namespace

MailBox& MailBox::Instance() {
  MailBox* own = scenes().first<MailBox>();
  return own ? *own : Node::create("MailBox").add<MailBox>();  // for a dialog without the game
}

void MailBox::Create() {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Forget(); });
  GlobalEvent::onFacebookConnected.AddListener(*this, [] { NetMgr::Instance().GetMailsRequest(); });
  auto& on = NetMgr::Instance().messages;
  on.On<CCGetMailsResponse>(*this, [this](auto& answer) {
    if (answer.result() == Var::RESULT_OK || !answer.items().empty()) TakeList(answer);
  });
  on.On<CCNewMailsResponse>(*this, [this](auto& push) {
    for (const auto& mail : push.items()) Add(mail);
    Changed();
  });
  on.On<CCHandleMailsResponse>(*this, [this](auto& answer) { OnMailOperateResponse(answer); });
  Changed();
}

// ---- the list of mails

/// Takes over the server's complete list. It also shows which attachments the player has got when the answer
/// was lost with the connection.
void MailBox::TakeList(const CCGetMailsResponse& answer) {
  std::vector<MailPtr> asked;
  for (const int64_t time : taking_)
    if (const MailPtr mail = Find(time)) asked.push_back(mail);
  std::set<int64_t> there;
  for (const auto& mail : answer.items()) there.insert(mail.item().time());
  for (auto* mails : {&messages_, &gifts_})
    std::erase_if(*mails, [&](const MailPtr& mail) { return !there.contains(mail->CreateTime); });
  std::vector<int64_t> unheard;
  for (const auto& mail : answer.items())
    deleted_.contains(mail.item().time()) ? unheard.push_back(mail.item().time()) : Add(mail);
  if (!unheard.empty()) NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_DELETE, unheard);
  Changed();
  for (const MailPtr& mail : asked)
    if (mail->IsTaken() || !there.contains(mail->CreateTime)) AddUp(taken_, mail->Attaches);
  if (!taken_.empty()) ShowResult();
}

void MailBox::Add(const CCMailItemEx& mail) {
  const int type = mail.item().type();
  if (type != Var::MAILS_TYPE_SYSTEM && type != Var::MAILS_TYPE_GIFT) return;
  if (const MailPtr known = Find(mail.item().time())) {
    known->Status = std::max(known->Status, mail.item().state());
    return;
  }
  const MailPtr made = MailData::ConvertFrom(mail);
  auto& mails = made->IsGift ? gifts_ : messages_;
  mails.insert(std::ranges::upper_bound(mails, made->CreateTime, std::greater(), &MailData::CreateTime),
               made);
}

MailPtr MailBox::Find(int64_t time) const {
  for (const auto* mails : {&messages_, &gifts_})
    for (const MailPtr& mail : *mails)
      if (mail->CreateTime == time) return mail;
  return nullptr;
}

void MailBox::Drop(int64_t time) {
  for (auto* mails : {&messages_, &gifts_})
    std::erase_if(*mails, [time](const MailPtr& mail) { return mail->CreateTime == time; });
}

int MailBox::UnreadNum() const { return int(std::ranges::count_if(messages_, &MailData::IsUnread)); }

void MailBox::Forget() {
  messages_.clear();
  gifts_.clear();
  taking_.clear();
  taken_.clear();
  deleted_.clear();
  overTime_.Stop();
  Changed();
}

void MailBox::Changed() {
  MenuLink::Badge("mail", UnreadNum() + int(gifts_.size()));
  onChanged.Invoke();
}

// ---- the player's actions

void MailBox::Read(MailData& mail) {
  if (!mail.IsUnread()) return;
  mail.Status = Var::MAILS_STATE_READ;
  NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_READ, {mail.CreateTime});
  Changed();
}

void MailBox::Delete(const std::vector<MailPtr>& mails) {
  if (mails.empty()) return;
  const auto times = TimesOf(mails);
  NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_DELETE, times);
  deleted_.insert(times.begin(), times.end());
  for (const int64_t time : times) Drop(time);
  Changed();
}

void MailBox::AcceptGifts(const std::vector<MailPtr>& gifts) {
  Take(gifts);
  std::vector<Friend> due;
  for (const MailPtr& gift : gifts)
    if (const Friend from = FriendMgr::Instance().GetFriendData(gift->Sender.id);
        from && from->CanSendGift() && std::ranges::find(due, from) == due.end())
      due.push_back(from);
  FriendMgr::Instance().SendGift(due);
}

// ---- taking attachments

void MailBox::Take(const std::vector<MailPtr>& mails) {
  if (mails.empty()) return;
  DlgPanelCtr::Open<UniverseDlgCtr>("WAITING", "", "", true);
  if (!overTime_.IsActive()) {  // the last answer is late: allow the same requests again
    taking_.clear();
    taken_.clear();
  }
  auto times = TimesOf(mails);
  std::erase_if(times, [this](int64_t time) { return !taking_.insert(time).second; });
  if (times.empty()) return;
  NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT, times);
  overTime_.Stop();
  overTime_ = Timer::Start(*this, OverTimeTime, [this] { OnOverTime(); });
}

void MailBox::OnMailOperateResponse(const CCHandleMailsResponse& answer) {
  TakePlayer(answer);
  NetMgr::Instance().onPlayerUpdated.Invoke();
  if (answer.type() != Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT) return;
  bool isAwaited = false;
  for (const auto& item : answer.item()) {
    const bool isAsked = taking_.erase(item.time()) > 0;
    isAwaited = isAwaited || isAsked;
    const MailPtr mail = Find(item.time());
    if (!mail) continue;
    if (isAsked && item.result() == Var::RESULT_OK) AddUp(taken_, mail->Attaches);
    mail->Status = Var::MAILS_STATE_DONE;  // if refused, it was already empty
    if (mail->IsGift || !mail->StaysWhenTaken || item.deleted()) Drop(item.time());
  }
  Changed();
  if (isAwaited && taking_.empty()) ShowResult();
}

void MailBox::ShowResult() {
  auto rewards = std::exchange(taken_, {});
  taking_.clear();
  overTime_.Stop();
  // The player has not closed the dialog, the start of a match has.
  if (DlgQueue::HasStartedNextMatch() && !rewards.empty())
    return PackRewardDlgCtr::Tell(*this, std::move(rewards));
  UniverseDlgCtr* dialog = Waiting();
  if (!dialog) return;
  if (rewards.empty()) return dialog->ShowInfo("NOTE", "", "You've already got the attachments.");
  dialog->ShowRewards(std::move(rewards), "CONGRATULATIONS", "You received the rewards");
}

/// The answer may still arrive. If the dialog is still open then, it shows the attachments.
void MailBox::OnOverTime() {
  if (UniverseDlgCtr* dialog = Waiting()) dialog->ShowInfo("NO ANSWER", "", kNoAnswer);
}
