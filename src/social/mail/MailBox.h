#pragma once
#include <set>

#include "core/base/Notice.h"
#include "core/time/Timer.h"
#include "engine/scene/Component.h"
#include "proto/mail.fwd.h"
#include "social/mail/MailData.h"

/// The player's letters and gifts. Whatever the server says about them is noted here, whether a screen shows
/// them or not; what is taken out of them waits in a dialog of its own, until the answers have come that name
/// these very mails, or none in time.
class MailBox : public Component {
 public:
  static MailBox& Instance();

  // The newest first.
  const std::vector<MailPtr>& Messages() const { return messages_; }
  const std::vector<MailPtr>& Gifts() const { return gifts_; }
  int UnreadNum() const;  ///< letters
  Notice<> onChanged;

  void Read(MailData& mail);
  void Take(const std::vector<MailPtr>& mails);
  /// When the line is lost just then, the next login deletes them again.
  void Delete(const std::vector<MailPtr>& mails);
  /// Takes friends' gifts, and sends one back to each of them to whom one is due.
  void AcceptGifts(const std::vector<MailPtr>& gifts);

  void Create() override;

 private:
  void TakeList(const CCGetMailsResponse& answer);
  void Add(const CCMailItemEx& mail);
  void OnMailOperateResponse(const CCHandleMailsResponse& answer);
  void ShowResult();
  void OnOverTime();
  MailPtr Find(int64_t time) const;
  void Drop(int64_t time);
  void Forget();
  void Changed();

  std::vector<MailPtr> messages_, gifts_;
  std::set<int64_t> taking_;        ///< the mails whose things are on their way
  std::vector<RewardItem1> taken_;  ///< those that have come meanwhile: all are shown at once
  std::set<int64_t> deleted_;       ///< in this run
  Timer overTime_;
};
