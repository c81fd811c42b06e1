#pragma once
#include <set>

#include "core/base/Notice.h"
#include "core/time/Timer.h"
#include "engine/scene/Component.h"
#include "proto/mail.fwd.h"
#include "social/mail/MailData.h"

/// The player's mails and gifts. It is updated by all messages from the server, also while no screen shows
/// it. When the player takes attachments, a dialog waits until the server has answered for all of these
/// mails, or until the time is over.
class MailBox : public Component {
 public:
  static MailBox& Instance();

  // The newest first.
  const std::vector<MailPtr>& Messages() const { return messages_; }
  const std::vector<MailPtr>& Gifts() const { return gifts_; }
  int UnreadNum() const;  ///< number of unread mails, without gifts
  Notice<> onChanged;

  void Read(MailData& mail);
  void Take(const std::vector<MailPtr>& mails);  ///< takes the attachments
  /// Deletes the mails. If the request gets lost with the connection, it is sent again after the next login.
  void Delete(const std::vector<MailPtr>& mails);
  /// Takes the gifts, and sends a gift back to each sender who is a friend and can get a gift now.
  void AcceptGifts(const std::vector<MailPtr>& gifts);

  void Create() override;

 private:
  void ApplyFullList(const CCGetMailsResponse& answer);
  void AddMail(const CCMailItemEx& mail);
  void OnMailOperateResponse(const CCHandleMailsResponse& answer);
  void ShowResult();
  void OnOverTime();
  MailPtr FindMail(int64_t time) const;
  void RemoveMail(int64_t time);
  void Clear();
  void NotifyChanged();

  std::vector<MailPtr> messages_, gifts_;
  // Mails are identified by their `CreateTime`.
  std::set<int64_t> requestedMails_;  ///< mails whose attachments are requested
  /// Attachments that have arrived so far. All are shown together.
  std::vector<RewardItem1> receivedRewards_;
  /// Mails that the player has deleted since the start of the program or the last change of the account.
  std::set<int64_t> deletedMails_;
  Timer answerTimeout_;
};
