#include "server/features/Mail.h"

#include <algorithm>
#include <cstdio>

#include "core/values/Var.h"

namespace {

struct Mailbox {
  std::vector<CCMailItemEx> mails;
  int64_t last = 0;  ///< a mail's time is its name: none is given twice
  SAVED(Mailbox, mails, last)
};

void TakeAttachment(Account& account, const std::string& attachment) {
  for (size_t at = 0; at < attachment.size();) {
    int type = 0, id = 0, num = 0;
    if (std::sscanf(attachment.c_str() + at, "%d%%%d%%%d", &type, &id, &num) == 3)
      account.Give(type, id, num);
    const size_t next = attachment.find("%%", at);
    at = next == std::string::npos ? attachment.size() : next + 2;
  }
}

void Handle(Account& account, int64_t time, int operation) {
  auto& mails = account.state<Mailbox>().mails;
  const auto mail =
      std::find_if(mails.begin(), mails.end(), [time](const auto& one) { return one.item().time() == time; });
  if (mail == mails.end()) return;
  if (operation == Var::HANDLE_MAILS_TYPE_READ) return mail->mutable_item()->set_state(1);
  if (operation == Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT) TakeAttachment(account, mail->item().attachment());
  mails.erase(mail);
}

}  // namespace

CCMailItemEx Letter(const std::string& subject, const std::string& content, const std::string& attachment) {
  CCMailItemEx mail;
  mail.mutable_item()->set_subject(subject);
  mail.mutable_item()->set_content(content);
  mail.mutable_item()->set_attachment(attachment);
  mail.mutable_item()->set_valid_time(7 * 86400);
  return mail;
}

void Deliver(House& house, Account& to, CCMailItemEx mail) {
  auto& box = to.state<Mailbox>();
  mail.mutable_item()->set_time(box.last = std::max(box.last + 1, house.Now()));
  box.mails.push_back(mail);
  CCNewMailsResponse push;
  push.set_server_time(house.Now());
  *push.add_items() = mail;
  to.Send(502, push);
}

void Mail(House& house) {
  house.on<NewAccount>([&house](NewAccount& made) {
    Deliver(house, made.account,
            Letter("Welcome", "Good to have you here. Something for your first games.", "0%0%500%%1%0%5"));
    Deliver(house, made.account, Letter("House rules", "Be fair, and chalk your cue."));
  });
  house.Answer<CCGetMailsRequest, CCGetMailsResponse>(56, 356, [&house](auto& own, auto&, auto& answer) {
    answer.set_server_time(house.Now());
    for (const auto& mail : own.template state<Mailbox>().mails) *answer.add_items() = mail;
  });
  house.Answer<CCHandleMailsRequest, CCHandleMailsResponse>(57, 357,
                                                            [](auto& own, auto& request, auto& answer) {
                                                              answer.set_type(request.type());
                                                              for (const int64_t time : request.times()) {
                                                                Handle(own, time, request.type());
                                                                auto& item = *answer.add_item();
                                                                item.set_time(time);
                                                                item.set_result(Var::RESULT_OK);
                                                              }
                                                            });
}
