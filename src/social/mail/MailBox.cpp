#include "social/mail/MailBox.h"

#include <algorithm>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "net/UpdatePlayer.h"
#include "player/friends/FriendMgr.h"
#include "proto/mail.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

constexpr float OverTimeTime = 12;  // s: timeout for the server's answer
constexpr const char* kNoAnswer = "Nothing is lost. Please check your network.";

std::vector<int64_t> TimesOf(const std::vector<MailPtr>& mails) {
  std::vector<int64_t> times;
  for (const MailPtr& mail : mails) times.push_back(mail->CreateTime);
  return times;
}

/// Returns whether the item belongs to an activity, such as vouchers or festival coins. The player's record
/// doesn't contain these, so the game must request them.
bool IsActivityGoods(const RewardItem1& item) { return item.Type >= Var::ITEM_TYPE_ACTIVITY_MIN; }

/// Adds `more` to `sum`, which has a single entry for each item.
void AddRewards(std::vector<RewardItem1>& sum, const std::vector<RewardItem1>& more) {
  for (const RewardItem1& reward : more) {
    const auto same = std::ranges::find_if(
        sum, [&](const RewardItem1& other) { return other.Type == reward.Type && other.Id == reward.Id; });
    if (same == sum.end()) {
      sum.push_back(reward);
    } else {
      same->Num += reward.Num;
      same->PreNum += reward.PreNum;
    }
  }
}

/// Returns the dialog that waits for attachments; null if it shows other rewards. If the player has closed
/// it, calls to it do nothing, and the player still gets the attachments.
UniverseDlgCtr* FindWaitingDialog() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  UniverseDlgCtr* dialog = dialogs ? dialogs->getIfLoaded<UniverseDlgCtr>() : nullptr;
  return dialog && dialog->IsEmpty() ? dialog : nullptr;
}

}  // namespace

MailBox& MailBox::Instance() {
  // The game's scene contains a MailBox. It is missing when only a dialog is shown, for example by `--show`.
  MailBox* existing = scenes().first<MailBox>();
  return existing ? *existing : Node::create("MailBox").add<MailBox>();
}

void MailBox::Create() {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Clear(); });
  GlobalEvent::onFacebookConnected.AddListener(*this, [] { NetMgr::Instance().GetMailsRequest(); });
  auto& messages = NetMgr::Instance().messages;
  messages.On<CCGetMailsResponse>(*this, [this](auto& answer) {
    if (answer.result() == Var::RESULT_OK || !answer.items().empty()) ApplyFullList(answer);
  });
  messages.On<CCNewMailsResponse>(*this, [this](auto& push) {
    for (const auto& mail : push.items()) AddMail(mail);
    NotifyChanged();
  });
  messages.On<CCHandleMailsResponse>(*this, [this](auto& answer) { OnMailOperateResponse(answer); });
  NotifyChanged();
}

// ---- the list of mails

/// Applies the server's complete list. When the answer to a request for attachments got lost with the
/// connection, this list shows which of them the player has received.
void MailBox::ApplyFullList(const CCGetMailsResponse& answer) {
  std::vector<MailPtr> requested;
  for (const int64_t time : requestedMails_)
    if (const MailPtr mail = FindMail(time)) requested.push_back(mail);
  std::set<int64_t> listedTimes;
  for (const auto& mail : answer.items()) listedTimes.insert(mail.item().time());
  for (auto* mails : {&messages_, &gifts_})
    std::erase_if(*mails, [&](const MailPtr& mail) { return !listedTimes.contains(mail->CreateTime); });
  std::vector<int64_t> deletedButListed;  // the server has not received the request to delete these
  for (const auto& mail : answer.items()) {
    if (deletedMails_.contains(mail.item().time()))
      deletedButListed.push_back(mail.item().time());
    else
      AddMail(mail);
  }
  if (!deletedButListed.empty())
    NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_DELETE, deletedButListed);
  NotifyChanged();
  for (const MailPtr& mail : requested)
    if (mail->IsTaken() || !listedTimes.contains(mail->CreateTime))
      AddRewards(receivedRewards_, mail->Attaches);
  if (!receivedRewards_.empty()) ShowResult();
}

void MailBox::AddMail(const CCMailItemEx& mail) {
  const int type = mail.item().type();
  if (type != Var::MAILS_TYPE_SYSTEM && type != Var::MAILS_TYPE_GIFT) return;
  if (const MailPtr known = FindMail(mail.item().time())) {
    known->Status = std::max(known->Status, mail.item().state());
    return;
  }
  const MailPtr newMail = MailData::ConvertFrom(mail);
  auto& mails = newMail->IsGift ? gifts_ : messages_;
  mails.insert(std::ranges::upper_bound(mails, newMail->CreateTime, std::greater(), &MailData::CreateTime),
               newMail);
}

MailPtr MailBox::FindMail(int64_t time) const {
  for (const auto* mails : {&messages_, &gifts_})
    for (const MailPtr& mail : *mails)
      if (mail->CreateTime == time) return mail;
  return nullptr;
}

void MailBox::RemoveMail(int64_t time) {
  for (auto* mails : {&messages_, &gifts_})
    std::erase_if(*mails, [time](const MailPtr& mail) { return mail->CreateTime == time; });
}

int MailBox::UnreadNum() const { return int(std::ranges::count_if(messages_, &MailData::IsUnread)); }

void MailBox::Clear() {
  messages_.clear();
  gifts_.clear();
  requestedMails_.clear();
  receivedRewards_.clear();
  deletedMails_.clear();
  answerTimeout_.Stop();
  NotifyChanged();
}

void MailBox::NotifyChanged() {
  MenuLink::SetBadge("mail", UnreadNum() + int(gifts_.size()));
  onChanged.Invoke();
}

// ---- the player's actions

void MailBox::Read(MailData& mail) {
  if (!mail.IsUnread()) return;
  mail.Status = Var::MAILS_STATE_READ;
  NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_READ, {mail.CreateTime});
  NotifyChanged();
}

void MailBox::Delete(const std::vector<MailPtr>& mails) {
  if (mails.empty()) return;
  const auto times = TimesOf(mails);
  NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_DELETE, times);
  deletedMails_.insert(times.begin(), times.end());
  for (const int64_t time : times) RemoveMail(time);
  NotifyChanged();
}

void MailBox::AcceptGifts(const std::vector<MailPtr>& gifts) {
  Take(gifts);
  std::vector<Friend> receivers;
  for (const MailPtr& gift : gifts)
    if (const Friend sender = FriendMgr::Instance().GetFriendData(gift->Sender.id);
        sender && sender->CanSendGift() && std::ranges::find(receivers, sender) == receivers.end())
      receivers.push_back(sender);
  FriendMgr::Instance().SendGift(receivers);
}

// ---- taking attachments

void MailBox::Take(const std::vector<MailPtr>& mails) {
  if (mails.empty()) return;
  DlgPanelCtr::Open<UniverseDlgCtr>("WAITING", "", "", /*waiting=*/true);
  if (!answerTimeout_.IsActive()) {  // no request waits, or its answer is late: allow the same requests again
    requestedMails_.clear();
    receivedRewards_.clear();
  }
  // Request only the mails that aren't requested yet.
  auto times = TimesOf(mails);
  std::erase_if(times, [this](int64_t time) { return !requestedMails_.insert(time).second; });
  if (times.empty()) return;
  NetMgr::Instance().HandleMailsRequest(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT, times);
  answerTimeout_.Stop();
  answerTimeout_ = Timer::Start(*this, OverTimeTime, [this] { OnOverTime(); });
}

void MailBox::OnMailOperateResponse(const CCHandleMailsResponse& answer) {
  UpdatePlayer(answer);
  NetMgr::Instance().onPlayerUpdated.Invoke();
  if (answer.type() != Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT) return;
  bool hasRequestedMail = false, hasActivityGoods = false;
  for (const auto& item : answer.item()) {
    const bool isRequested = requestedMails_.erase(item.time()) > 0;
    hasRequestedMail = hasRequestedMail || isRequested;
    const MailPtr mail = FindMail(item.time());
    if (!mail) continue;
    hasActivityGoods = hasActivityGoods || std::ranges::any_of(mail->Attaches, IsActivityGoods);
    if (isRequested && item.result() == Var::RESULT_OK) AddRewards(receivedRewards_, mail->Attaches);
    mail->Status = Var::MAILS_STATE_DONE;  // the server refuses only when there is nothing left to take
    if (mail->IsGift || !mail->StaysWhenTaken || item.deleted()) RemoveMail(item.time());
  }
  NotifyChanged();
  if (hasActivityGoods) NetMgr::Instance().GetActivityReqeust();
  if (hasRequestedMail && requestedMails_.empty()) ShowResult();
}

void MailBox::ShowResult() {
  auto rewards = std::exchange(receivedRewards_, {});
  requestedMails_.clear();
  answerTimeout_.Stop();
  // If the player has started a search or a match meanwhile, this has closed the dialog. Then the menu shows
  // the rewards later.
  if (DlgQueue::HasStartedNextMatch() && !rewards.empty())
    return PackRewardDlgCtr::ShowInMenu(*this, std::move(rewards));
  UniverseDlgCtr* dialog = FindWaitingDialog();
  if (!dialog) return;
  if (rewards.empty()) return dialog->ShowInfo("NOTE", "", "You've already got the attachments.");
  dialog->ShowRewards(std::move(rewards), "CONGRATULATIONS", "You received the rewards");
}

/// The answer may still arrive. If the dialog is still open then, it shows the attachments.
void MailBox::OnOverTime() {
  if (UniverseDlgCtr* dialog = FindWaitingDialog()) dialog->ShowInfo("NO ANSWER", "", kNoAnswer);
}
