#pragma once
#include "server/house/House.h"

bool IsFriendOf(Account& one, const Account& other);
bool CanSendGift(const House& house, const CCFriendItem& friendship);  ///< once a day
// As the game gets them
void FillFriends(const House& house, Account& account, CCGetFriendsResponse& answer);
void FillRequests(const House& house, Account& account, CCGetFriendAddRequestsResponse& answer);
