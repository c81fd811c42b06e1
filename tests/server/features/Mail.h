#pragma once
#include "server/core/TestServer.h"

/// Creates a mail from the server. The attachment has the form "type%id%num"; several are joined by "%%". The
/// mail is deleted when the attachment is taken, unless `stays` is set: then only the player deletes it.
CCMailItemEx MakeMail(const std::string& subject, const std::string& content,
                      const std::string& attachment = "", bool stays = false);
/// Adds a mail to the player's mailbox and notifies the player. Each mail gets a different time, which serves
/// as its id.
void SendMail(TestServer& server, Account& to, CCMailItemEx mail);
/// The mails in the player's mailbox, without the expired ones.
std::vector<CCMailItemEx>& MailsOf(const TestServer& server, Account& account);
