#pragma once
#include "server/house/TestServer.h"

/// A letter from the house. The attachment reads "type%id%num", several joined by "%%". It goes when its
/// things are taken, unless it `stays` until the player deletes it.
CCMailItemEx Letter(const std::string& subject, const std::string& content,
                    const std::string& attachment = "", bool stays = false);
/// Puts it into the mailbox, under a time that no other mail has, and tells the player.
void Deliver(TestServer& server, Account& to, CCMailItemEx mail);
/// What lies there, without those whose time is over.
std::vector<CCMailItemEx>& MailsOf(const TestServer& server, Account& account);
