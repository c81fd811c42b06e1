/*
 * Keeps a mailbox in each account's state and answers the game's requests to list, read, delete
 * and empty mails. MakeMail builds a mail without a receiver or time; SendMail adds both, stores
 * the mail and pushes it to the player. Requests reach the stored mails through MailsOf, which
 * first drops the expired ones. The time of a mail is the key by which the game names it in later
 * requests.
 */
#include "server/features/Mail.h"

#include <algorithm>
#include <cstdio>

#include "core/values/Var.h"

namespace {

struct Mailbox {
  std::vector<CCMailItemEx> mails;
  int64_t last = 0;  ///< time of the last mail. The time is the mail's id, so it must be unique
  SAVED(Mailbox, mails, last)
};

// Counted in seconds, 604800 in all; MailsOf converts it to the unit of the server's clock.
constexpr int kValidSeconds = 7 * 86400;
constexpr int kRefused = 1;

/// Gives the items of an attachment to the player; see `MakeMail` for its form.
void TakeAttachment(Account& account, const std::string& attachment) {
  // Each pass reads one item. In "0%0%500%%1%0%5" the first gives 0, 0, 500; the separator is
  // found at 7, so the next pass starts at 9 and gives 1, 0, 5. A part without three numbers is
  // skipped.
  for (size_t at = 0; at < attachment.size();) {
    int type = 0, id = 0, num = 0;
    if (std::sscanf(attachment.c_str() + at, "%d%%%d%%%d", &type, &id, &num) == 3)
      account.Give(type, id, num);
    // Here "%%" means two percent signs, while in the sscanf format above it matches a single one.
    const size_t next = attachment.find("%%", at);
    at = next == std::string::npos ? attachment.size() : next + 2;
  }
}

/// Reads, deletes or empties a mail.
void HandleMail(const TestServer& server, Account& account, int operation, CCHandleMailItem& answer) {
  // A mail that has just expired is already gone here, so it is answered like an unknown one:
  // refused, and deleted for the game.
  auto& mails = MailsOf(server, account);
  const auto mail =
      std::ranges::find_if(mails, [&](const auto& mail) { return mail.item().time() == answer.time(); });
  answer.set_result(Var::RESULT_OK);
  if (mail == mails.end()) {
    answer.set_result(kRefused);
    return answer.set_deleted(true);
  }
  auto& item = *mail->mutable_item();
  switch (operation) {
    case Var::HANDLE_MAILS_TYPE_READ:
      // The maximum keeps a higher state, so reading a mail again can't lower it.
      return item.set_state(std::max(item.state(), Var::MAILS_STATE_READ));
    case Var::HANDLE_MAILS_TYPE_DELETE:
      mails.erase(mail);
      return answer.set_deleted(true);
    case Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT:
      // The done state stops a second request from giving the items of a kept mail again.
      if (item.state() == Var::MAILS_STATE_DONE || item.attachment().empty())
        return answer.set_result(kRefused);
      TakeAttachment(account, item.attachment());
      item.set_state(Var::MAILS_STATE_DONE);
      if (item.delete_type() != Var::MAILS_DELETE_TYPE_AUTO) return;
      // This ends the life of `item`, which refers into the erased mail, so its delete type is
      // checked before.
      mails.erase(mail);
      return answer.set_deleted(true);
  }
  answer.set_result(Var::RESULT_ERR_INVALID);
}

void SendWelcomeMails(TestServer& server, Account& account) {
  constexpr const char *kBox = "12%0%1", *kCoinsAndGems = "0%0%500%%1%0%5";  // 500 coins, 5 gems
  SendMail(
      server, account,
      MakeMail(
          "House rules",
          "Be fair, and chalk your cue.\nWho breaks, breaks with a smile. Who pots the 8 too early racks the "
          "balls. Nobody leans on the cloth.\nThe House"));
  SendMail(server, account,
           MakeMail("A cue box",
                    "Somebody left this at the bar and said it was for whoever comes next. That is you.\n"
                    "What is in it? Open it, and tell nobody.\nThe House",
                    kBox, /*stays=*/true));
  SendMail(
      server, account,
      MakeMail(
          "Welcome to Feltmoor!",
          "The lamps are lit and the cloth is brushed. Here is a little something for your first racks. Play "
          "well, be kind, and mind the 8!\nThe House",
          kCoinsAndGems));
}

}  // namespace

// The result refers to the stored list, so changes to it are lasting. Both this cleanup and
// SendMail can move the mails, so don't hold a reference to a single mail across either call.
std::vector<CCMailItemEx>& MailsOf(const TestServer& server, Account& account) {
  auto& mails = account.state<Mailbox>().mails;
  std::erase_if(mails, [&](const auto& mail) {
    return mail.item().time() + mail.item().valid_time() * ServerClock::kSecond < server.Now();
  });
  return mails;
}

CCMailItemEx MakeMail(const std::string& subject, const std::string& content, const std::string& attachment,
                      bool stays) {
  CCMailItemEx mail;
  auto& item = *mail.mutable_item();
  item.set_subject(subject);
  item.set_content(content);
  item.set_attachment(attachment);
  item.set_valid_time(kValidSeconds);
  item.set_delete_type(stays ? Var::MAILS_DELETE_TYEP_REQUEST : Var::MAILS_DELETE_TYPE_AUTO);
  return mail;
}

void SendMail(TestServer& server, Account& to, CCMailItemEx mail) {
  auto& box = to.state<Mailbox>();
  // Two mails sent at time 1000 get 1000 and 1001. The id also keeps growing if the clock stands
  // still or goes back.
  box.last = std::max(box.last + 1, server.Now());
  mail.mutable_item()->set_user_id(to.Id());
  mail.mutable_item()->set_time(box.last);
  box.mails.push_back(mail);
  CCNewMailsResponse push;
  push.set_server_time(server.Now());
  *push.add_items() = mail;
  to.Send(push);
}

void Mail(TestServer& server) {
  server.on<NewAccount>([&server](NewAccount& made) { SendWelcomeMails(server, made.account); });
  server.Answer<CCGetMailsRequest, CCGetMailsResponse>([&server](auto& player, auto&, auto& answer) {
    answer.set_server_time(server.Now());
    for (const auto& mail : MailsOf(server, player)) *answer.add_items() = mail;
  });
  server.Answer<CCHandleMailsRequest, CCHandleMailsResponse>(
      [&server](auto& player, auto& request, auto& answer) {
        answer.set_type(request.type());
        for (const int64_t time : request.times()) {
          auto& item = *answer.add_item();
          // HandleMail looks the mail up by this time, so it must be set before the call.
          item.set_time(time);
          HandleMail(server, player, request.type(), item);
        }
      });
  const auto splitLines = [](std::string text) {
    std::ranges::replace(text, '|', '\n');
    return text;
  };
  server.AddCommand("mail SUBJECT TEXT", "sends the player a mail; each | in the text begins a line",
                    [&server, splitLines](const Command& command) {
                      SendMail(server, command.Player(),
                               MakeMail(command.words[0], splitLines(command.words[1])));
                    });
  server.AddCommand("mails N", "sends the player N mails", [&server](const Command& command) {
    for (int64_t i = 1; i <= command.Number(0); ++i) {
      // With N = 7, letters 3 and 6 carry coins.
      const bool hasAttachment = i % 3 == 0;
      constexpr const char* kCoins = "0%0%5";  // 5 coins
      SendMail(server, command.Player(),
               MakeMail(fmt::format("Letter {}", i), "One of many.", hasAttachment ? kCoins : ""));
    }
  });
  server.AddCommand("mail SUBJECT TEXT THINGS",
                    "sends the player a mail with items, such as 0%0%500%%1%0%5 for 500 coins and 5 gems",
                    [&server, splitLines](const Command& command) {
                      SendMail(server, command.Player(),
                               MakeMail(command.words[0], splitLines(command.words[1]), command.words[2]));
                    });
}
