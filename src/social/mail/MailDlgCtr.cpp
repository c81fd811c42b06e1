/*
 * Shows the mailbox as two tabs, one with mails and the open letter, the other with gifts. The
 * dialog keeps no list of its own: rows, badges and buttons read MailBox by index each time. A
 * click calls MailBox, which changes its data and raises `onChanged`, and that leads back to
 * UpdateUi. The open letter is remembered by MailContentMgr, and the inbox uses it to mark the
 * selected row.
 */
#include "social/mail/MailDlgCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/StrUtil.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "player/friends/FriendMgr.h"
#include "player/friends/TimeText.h"
#include "social/mail/MailBox.h"

namespace {
template <class Test>
std::vector<MailPtr> FilterMails(Test test) {
  std::vector<MailPtr> found;
  // Copies the pointers, so the result stays intact while MailBox removes mails from its own list.
  std::ranges::copy_if(MailBox::Instance().Messages(), std::back_inserter(found),
                       [&](const MailPtr& mail) { return test(*mail); });
  return found;
}
bool CanTake(const MailData& mail) { return mail.CanTake(); }
std::string RowName(const MailData& mail) { return std::to_string(mail.CreateTime); }

bool CanDeleteWithoutLoss(const MailData& mail) {
  // A mail that was read but still has attachments to take is kept, even if it has expired.
  return mail.IsTaken() || (!mail.IsUnread() && mail.Attaches.empty());
}

void ShowBadge(Node& badge, int number) {
  badge.setActive(number > 0);
  badge.find("caption")->get<Label>()->setText(std::to_string(number));
}
}  // namespace

// ---- rows

void MailItem::UpdateData(const MailData& mail, bool isSelected) {
  constexpr Color kBright{1, 0.973f, 0.902f, 1}, kQuiet{0.788f, 0.835f, 1, 1};
  row->setSprite(isSelected ? "kit:row_own" : "kit:row");
  sign->setGrey(!mail.IsUnread());
  subject->setText(mail.Subject);
  subject->color = mail.IsUnread() || isSelected ? kBright : kQuiet;
  const std::string day = TimeText::Day(mail.CreateTime);
  // The comparison relies on the exact word that TimeText::Day returns for the current day.
  date->setText(day == "Today" ? day + ", " + TimeText::Clock(mail.CreateTime) : day);
  gift->setActive(mail.CanTake());
}

void AttachItem::Show(const RewardItem1& reward, bool isReceived) {
  PackRewardItem::SetImage(icon, reward, Vec2(46));
  amount->setText(reward.IsCoins() ? StrUtil::GetNumWithComma(reward.Num)
                                   : StrUtil::FormatQuantity(reward.Num));
  received->setActive(isReceived);
}

void GiftItem::UpdateUi(const MailData& gift) {
  const Friend from = FriendMgr::Instance().GetFriendData(gift.Sender.id);
  // A friend's own record is preferred. For a sender who isn't a friend, the details that came
  // with the gift are used.
  from ? card->Show(*from) : card->Show(gift.Sender);
  const int64_t num = gift.Attaches.empty() ? 0 : gift.Attaches.front().Num;
  line->setText(fmt::format("Sent {} coins", num));
  amount->setText(StrUtil::GetNumWithComma(num));
  // The same condition decides in MailBox::AcceptGifts who gets a gift back, so the two must stay
  // in step.
  accept->setText(from && from->CanSendGift() ? "Accept & return" : "Accept");
}

// ---- the open mail

void MailContentMgr::Create() {
  collect->onClick.connect(*this, [this] { MailBox::Instance().Take({data_}); });
  // The braces make a list with its own pointer to the mail. It keeps the mail alive when the
  // deletion makes UpdateInbox hide this letter and clear `data_`.
  remove->onClick.connect(*this, [this] { MailBox::Instance().Delete({data_}); });
}

void MailContentMgr::Show(const MailPtr& mail) {
  // A second tap on the open mail neither restarts the animation nor scrolls the text back.
  if (data_ == mail) return;
  data_ = mail;
  node().setActive(false);  // the next line activates the node again, which starts its unfolding animation
  ShowAsInLayout(node());
  subject->setText(mail->Subject);
  text->label->setText(mail->Content);
  text->scroll->reset();
  // A mail with attachments has a shorter text, because they are below it.
  text->node().get<Widget>()->size.y = mail->Attaches.empty() ? 200 : 140;
  text->node().setY(mail->Attaches.empty() ? 12 : 46);
  constexpr size_t kMaxBesideSeal = 2;  // more attachments would cover the seal
  // Visible with one or two attachments, hidden with none or with three and more.
  seal->setActive(!mail->Attaches.empty() && mail->Attaches.size() <= kMaxBesideSeal);
  things->Show(int(mail->Attaches.size()), "Brenn/_Mail&Friend/AttachItem", [this](Node& row, int index) {
    // Reads `data_` at the time of the call, so that a later refresh marks the attachments as
    // received once they are taken.
    row.get<AttachItem>()->Show(data_->Attaches[size_t(index)], data_->IsTaken());
  });
  UpdateUi();
}

void MailContentMgr::Hide() {
  // Forgetting the mail also lets Show open the same one again, which it would otherwise skip.
  data_ = nullptr;
  node().setActive(false);
}

// MailBox changes the status inside the shared mail, so the buttons and attachments have to be
// read again after each change.
void MailContentMgr::UpdateUi() {
  if (!data_) return;
  collect->node().setActive(data_->CanTake());
  remove->node().setActive(data_->CanDelete());
  things->Refresh();
  UpdateTimeLeftLabel();
}

void MailContentMgr::Update(float dt) {
  constexpr float kUpdateInterval = 1;  // s
  if (!data_) return;
  secondsSinceTimeUpdate_ += dt;
  // The remaining time can count down in seconds, so it is renewed once per second instead of
  // every frame.
  if (secondsSinceTimeUpdate_ < kUpdateInterval) return;
  secondsSinceTimeUpdate_ = 0;
  UpdateTimeLeftLabel();
}

void MailContentMgr::UpdateTimeLeftLabel() {
  time->setText("⏱ " + data_->LeftText());
  // The mail can expire while it is open, without any message that would call UpdateUi.
  if (data_->IsExpired()) collect->node().setActive(false);
}

// ---- the dialog

void MailDlgCtr::Create() {
  DlgPanel::Create();
  tabs->onTab.connect(*this, [this](int) { UpdateUi(); });
  inbox->onButton = [this](int index, std::string_view) {
    OnSelectMail(MailBox::Instance().Messages()[size_t(index)]);
  };
  giftBox->onButton = [](int index, std::string_view button) {
    if (button == "accept") MailBox::Instance().AcceptGifts({MailBox::Instance().Gifts()[size_t(index)]});
  };
  // Rows are named by the mail's time, because an index points to another mail as soon as one is
  // added or removed.
  inbox->nameOf = [](int index) { return RowName(*MailBox::Instance().Messages()[size_t(index)]); };
  giftBox->nameOf = [](int index) { return RowName(*MailBox::Instance().Gifts()[size_t(index)]); };
  all->onClick.connect(*this, [] { MailBox::Instance().Take(FilterMails(CanTake)); });
  deleteRead->onClick.connect(*this, [] { MailBox::Instance().Delete(FilterMails(CanDeleteWithoutLoss)); });
  acceptAll->onClick.connect(
      *this, [] { MailBox::Instance().AcceptGifts(std::vector(MailBox::Instance().Gifts())); });
  // Friends matter here too: the gift rows show their data and whether a gift can be returned.
  for (auto* changes : {&MailBox::Instance().onChanged, &FriendMgr::Instance().onChanged})
    changes->AddListener(*this, [this] {
      if (M_IsVisible()) UpdateUi();
    });
}

void MailDlgCtr::Init() {
  // Comes before the lists are filled, so that no row is drawn as selected.
  letter->Hide();
  const MailBox& box = MailBox::Instance();
  inbox->Show(int(box.Messages().size()), "Brenn/_Mail&Friend/MailItem", [this](Node& row, int index) {
    const MailPtr& mail = MailBox::Instance().Messages()[size_t(index)];
    row.get<MailItem>()->UpdateData(*mail, mail == letter->Data());
  });
  giftBox->Show(int(box.Gifts().size()), "Brenn/_Mail&Friend/GiftItem", [](Node& row, int index) {
    row.get<GiftItem>()->UpdateUi(*MailBox::Instance().Gifts()[size_t(index)]);
  });
  tabs->Open();
}

void MailDlgCtr::UpdateUi() {
  const MailBox& box = MailBox::Instance();
  // Both badges are renewed whichever tab is open, but only the visible tab's content is.
  ShowBadge(*letterNum, box.UnreadNum());
  ShowBadge(*giftNum, int(box.Gifts().size()));
  constexpr int kInboxTab = 0;
  tabs->Current() == kInboxTab ? UpdateInbox() : UpdateGiftBox();
}

void MailDlgCtr::UpdateInbox() {
  const auto& mails = MailBox::Instance().Messages();
  // Closes the letter if its mail was deleted or taken away. This must precede the refresh of the
  // rows, which compare themselves with the open letter.
  if (letter->Data() && std::ranges::find(mails, letter->Data()) == mails.end()) letter->Hide();
  letter->UpdateUi();
  letter->node().setActive(bool(letter->Data()));
  // The placeholder appears only when there is a mail to choose.
  noLetter->setActive(!letter->Data() && !mails.empty());
  inbox->Refresh(int(mails.size()));
  all->setClickable(!FilterMails(CanTake).empty());
  deleteRead->setClickable(!FilterMails(CanDeleteWithoutLoss).empty());
}

void MailDlgCtr::UpdateGiftBox() {
  const auto& gifts = MailBox::Instance().Gifts();
  giftBox->Refresh(int(gifts.size()));
  hint->setActive(!gifts.empty());
  acceptAll->node().setActive(!gifts.empty());
  // Adds up coins only: gifts of 500 and 300 coins show 800, and other rewards don't count.
  int64_t coins = 0;
  for (const MailPtr& gift : gifts)
    for (const RewardItem1& reward : gift->Attaches)
      if (reward.IsCoins()) coins += reward.Num;
  sumLabel->setText(StrUtil::GetNumWithComma(coins));
}

void MailDlgCtr::OnSelectMail(const MailPtr& mail) {
  letter->Show(mail);
  MailBox::Instance().Read(*mail);
  // Needed for a mail that was read before: Read then returns without a notice, yet the selected
  // row has changed.
  UpdateUi();
}
