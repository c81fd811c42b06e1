#include "server/house/House.h"

/// Linking, and leaving for good.
void Accounts(House& house) {
  house.Answer<CCDeleteAccountRequest, CCDeleteAccountResponse>(
      96, 396, [&house](auto& account, auto&, auto&) { house.Forget(std::string(account.Id())); });
}
