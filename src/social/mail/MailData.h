#pragma once
#include <memory>
#include <string>
#include <vector>

#include "dialogs/rewards/RewardItem1.h"
#include "player/friends/PlayerInfo.h"
#include "proto/mail.fwd.h"

/// A mail from the server, or a gift from a friend. It is identified by its `CreateTime`.
struct MailData {
  int64_t CreateTime = 0;  ///< ms, server time
  std::string Subject, Content;
  PlayerInfo Sender;
  bool IsGift = false;
  bool StaysWhenTaken = false;  ///< stays after its attachments are taken, until the player deletes it
  int Status = 0;               ///< Var::MAILS_STATE_...
  int ValidDuration = 0;        ///< s
  std::vector<RewardItem1> Attaches;

  static std::shared_ptr<MailData> ConvertFrom(const CCMailItemEx& mail);
  /// Reads the attachments, each as type, id and count: "0%0%500%%1%0%20" means 500 coins and 20 gems.
  /// Ignores invalid entries.
  static std::vector<RewardItem1> ReadAttachment(const std::string& text);

  bool IsUnread() const;
  bool IsTaken() const;
  bool IsExpired() const { return LeftTime() <= 0; }
  bool CanTake() const { return !Attaches.empty() && !IsTaken() && !IsExpired(); }
  bool CanDelete() const { return StaysWhenTaken && IsTaken(); }
  int64_t LeftTime() const;  ///< ms until the mail expires
  std::string LeftText() const;
};
using MailPtr = std::shared_ptr<MailData>;
