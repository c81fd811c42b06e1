#pragma once
#include "engine/ui/LongText.h"
#include "player/friends/PlayerCard.h"
#include "social/mail/MailData.h"
#include "ui/Tabs.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// A mail in the inbox.
class MailItem : public Component {
 public:
  FIELDS(Component, row, sign, subject, date, gift)
  Ref<Sprite> row;
  Ref<Label> sign, subject, date;
  Ref<Node> gift;

  void UpdateData(const MailData& mail, bool isSelected);
};

/// An attachment of the open mail.
class AttachItem : public Component {
 public:
  FIELDS(Component, icon, amount, received)
  Ref<Sprite> icon;
  Ref<Label> amount;
  Ref<Node> received;

  void Show(const RewardItem1& reward, bool isReceived);
};

/// A friend's gift.
class GiftItem : public Component {
 public:
  FIELDS(Component, card, line, icon, amount, accept)
  Ref<PlayerCard> card;
  Ref<Label> line, amount, accept;
  Ref<Sprite> icon;

  void UpdateUi(const MailData& gift);
};

/// The open mail, on a sheet of paper that unfolds for each mail.
class MailContentMgr : public Component {
 public:
  FIELDS(Component, subject, text, time, seal, things, collect, remove)
  Ref<Label> subject, time;
  Ref<LongText> text;
  Ref<Node> seal;       ///< a wax seal, shown beside one or two attachments
  Ref<RowList> things;  ///< the attachments
  Ref<Button> collect, remove;

  void Show(const MailPtr& mail);
  void Hide();
  const MailPtr& Data() const { return data_; }
  void UpdateUi();

  void Create() override;
  void Update(float dt) override;

 private:
  void UpdateTimeLeftLabel();
  MailPtr data_;
  float secondsSinceTimeUpdate_ = 0;  ///< since the label with the time left was updated
};

/// The mailbox: mails from the server, and gifts from friends.
class MailDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, tabs, letterNum, giftNum, inbox, letter, noLetter, all, deleteRead, giftBox, hint,
         acceptAll, sumLabel)
  Ref<Tabs> tabs;
  Ref<Node> letterNum, giftNum;  ///< badges
  Ref<RowList> inbox, giftBox;
  Ref<MailContentMgr> letter;
  Ref<Button> all, deleteRead, acceptAll;  ///< `all`: takes the attachments of all mails
  Ref<Node> noLetter;                      ///< shown while no mail is open, unless the inbox is empty
  Ref<Node> hint;                          ///< advises the player to send gifts back
  Ref<Label> sumLabel;

  void Create() override;

 protected:
  void Init() override;

 private:
  void UpdateUi();
  void UpdateInbox();
  void UpdateGiftBox();
  void OnSelectMail(const MailPtr& mail);
};
