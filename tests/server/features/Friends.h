#pragma once
#include "server/core/TestServer.h"

bool IsFriendOf(Account& player, const Account& other);
bool CanSendGift(const TestServer& server, const CCFriendItem& friendship);  ///< false for a day after a gift
// Fill the answers to the game's requests.
void FillFriends(const TestServer& server, Account& account, CCGetFriendsResponse& answer);
void FillRequests(const TestServer& server, Account& account, CCGetFriendAddRequestsResponse& answer);
