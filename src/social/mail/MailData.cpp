/*
 * Turns a mail from the server's message into a MailData, and answers questions about its state
 * and remaining time. The attachments arrive as one text, which is split into entries and then
 * into numbers. Times are compared with the server's clock.
 */
#include "social/mail/MailData.h"

#include <charconv>

#include "core/log/Debuger.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "player/friends/TimeText.h"
#include "proto/mail.h"

namespace {
/// Returns the non-empty parts between the separators.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> parts;
  while (!text.empty()) {
    // Without another separator the part reaches to the end of the text. "0%0%500%%1%0%20" is cut
    // by "%%" at 7, which leaves "1%0%20" as the last part.
    const size_t end = std::min(text.find(separator), text.size());
    if (end > 0) parts.push_back(text.substr(0, end));
    text.remove_prefix(std::min(end + separator.size(), text.size()));
  }
  return parts;
}
}  // namespace

MailPtr MailData::ConvertFrom(const CCMailItemEx& mail) {
  const CCMailItem& item = mail.item();
  const auto data = std::make_shared<MailData>();
  data->CreateTime = item.time();
  data->Subject = item.subject();
  data->Content = item.content();
  data->Sender = {item.sender_id(), item.sender_name(), mail.sender_third_id(), mail.sender_lv(),
                  mail.sender_icon()};
  data->IsGift = item.type() == Var::MAILS_TYPE_GIFT;
  data->StaysWhenTaken = item.delete_type() == Var::MAILS_DELETE_TYEP_REQUEST;
  data->Status = item.state();
  data->ValidDuration = item.valid_time();
  data->Attaches = ReadAttachment(item.attachment());
  return data;
}

std::vector<RewardItem1> MailData::ReadAttachment(const std::string& text) {
  std::vector<RewardItem1> attachments;
  for (const std::string_view entry : Split(text, "%%")) {
    const auto parts = Split(entry, "%");
    int numbers[3] = {};  // type, id, count
    bool isValid = parts.size() == 3;
    for (size_t i = 0; isValid && i < 3; ++i) {
      const char* end = parts[i].data() + parts[i].size();
      const auto parsed = std::from_chars(parts[i].data(), end, numbers[i]);
      // The number must fill its whole part: "5x" stops before the "x" and is invalid, and so is a
      // number too large for an int.
      isValid = parsed.ec == std::errc() && parsed.ptr == end;
      if (!isValid) Debuger::LogWarning("MailData", "Convert Attachment failed, {}", entry);
    }
    if (isValid) attachments.push_back({numbers[0], numbers[1], numbers[2]});
  }
  return attachments;
}

bool MailData::IsUnread() const { return Status == Var::MAILS_STATE_UNREAD; }
bool MailData::IsTaken() const { return Status == Var::MAILS_STATE_DONE; }

int64_t MailData::LeftTime() const {
  // Widened before the multiplication: 30 days are 2,592,000,000 ms, more than a 32-bit int can
  // hold.
  return TimeUtil::TimeSpanFromNow_Server(CreateTime + int64_t(ValidDuration) * 1000).ms;
}

std::string MailData::LeftText() const {
  const TimeSpan left{LeftTime()};
  if (left.ms <= 0) return "Expired";
  // From one day on only whole days are shown, so 36 hours read as 1 day. Below that, the time is
  // shown with colons.
  if (left.Days() >= 1) return TimeText::Count(left.Days(), "day") + " left";
  return TimeUtil::GetTimeWithColonFormat(left.ms) + " left";
}
