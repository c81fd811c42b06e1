#pragma once
#include "server/house/TestServer.h"

bool IsFriendOf(Account& one, const Account& other);
bool CanSendGift(const TestServer& server, const CCFriendItem& friendship);  ///< once a day
// As the game gets them
void FillFriends(const TestServer& server, Account& account, CCGetFriendsResponse& answer);
void FillRequests(const TestServer& server, Account& account, CCGetFriendAddRequestsResponse& answer);
