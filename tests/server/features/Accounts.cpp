#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "server/bots/BotProfiles.h"
#include "server/core/TestServer.h"

namespace {

constexpr int64_t kTimeUntilDeletion = 7 * ServerClock::kDay;

/// For a player who has deleted the account. The deletion is final after a week.
struct LeavingState {
  int64_t gone = 0;  ///< time of the final deletion: ms; 0: the account is not being deleted
  SAVED(LeavingState, gone)
};

/// Whether a game uses this account. No game does if the login's answer was lost, or if the player has
/// changed to another account.
struct OwnedState {
  bool is = false;      ///< a game uses the account
  std::string instead;  ///< id of the account whose player may change to this one
  SAVED(OwnedState, is, instead)
};

Account* FindLinked(const TestServer& server, const std::string& facebookId) {
  for (const auto& [id, account] : server.Accounts())
    if (account->player.other_data().link_facebook_state() && account->player.face_book_id() == facebookId)
      return account.get();
  return nullptr;
}

/// Deletes the account after a week, unless the player has logged in again.
void ScheduleDeletion(TestServer& server, Account& account) {
  const int64_t deletionTime = account.state<LeavingState>().gone;
  server.clock.At(deletionTime, [&server, id = account.Id(), deletionTime] {
    const auto account = server.Find(id);
    if (account && account->state<LeavingState>().gone == deletionTime) server.DeleteAccount(id);
  });
}

void Link(TestServer& server, Account& account, const CCFacebookLinkRequest& request,
          CCFacebookLinkResponse& answer) {
  constexpr int kGems = 25;
  auto& data = *account.player.mutable_other_data();
  if (request.facebook_token().empty() || request.facebook_id().empty())
    return answer.set_result(Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  if (Account* other = FindLinked(server, request.facebook_id())) {
    if (other == &account) return answer.set_result(Var::RESULT_OK_FACEBOOK_ALREADY_LINKED);
    answer.set_result(Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN);
    account.state<OwnedState>().is = false;  // a login to this account sets it again
    *answer.mutable_player() = other->player;
    answer.mutable_player()->set_token(other->token);  // the game needs it to log in to that account
    other->state<OwnedState>().instead = account.Id();
    const int64_t deletionTime = other->state<LeavingState>().gone;
    answer.set_is_deleting(deletionTime > 0);
    answer.set_deleting_left_mills(deletionTime > 0 ? int32_t(deletionTime - server.Now()) : 0);
    return;
  }
  account.player.set_face_book_id(request.facebook_id());
  data.set_link_facebook_state(true);
  if (data.link_facebook_rewarded()) return;
  data.set_link_facebook_rewarded(true);
  account.Give(Var::ITEM_TYPE_GEM, 0, kGems);
  answer.set_isreward(true);
}

void Unlink(Account& account, const CCFacebookUnlinkRequest& request, CCFacebookUnlinkResponse& answer) {
  auto& data = *account.player.mutable_other_data();
  if (request.facebook_token().empty()) return answer.set_result(Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  if (!data.link_facebook_state()) return answer.set_result(Var::RESULT_ERR_FACEBOOK_NOT_LINKED);
  if (account.player.face_book_id() != request.facebook_id())
    return answer.set_result(Var::RESULT_ERR_FACEBOOK_UNLINK_NOTMATCH);
  data.set_link_facebook_state(false);
  account.player.clear_face_book_id();
}

}  // namespace

/// Links accounts to Facebook, where every token counts as valid, and deletes accounts. Also serves the
/// Facebook portraits of some bots.
void Accounts(TestServer& server) {
  server.Answer<CCFacebookLinkRequest, CCFacebookLinkResponse>(
      [&server](auto& account, auto& request, auto& answer) { Link(server, account, request, answer); });
  server.Answer<CCFacebookUnlinkRequest, CCFacebookUnlinkResponse>(
      [](auto& account, auto& request, auto& answer) { Unlink(account, request, answer); });
  server.Answer<CCDeleteAccountRequest, CCDeleteAccountResponse>([&server](auto& account, auto&, auto&) {
    account.template state<LeavingState>().gone = server.Now() + kTimeUntilDeletion;
    account.template state<OwnedState>().is = false;
    ScheduleDeletion(server, account);
  });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    login.account.state<LeavingState>().gone = 0;
    auto& owned = login.account.state<OwnedState>();
    constexpr int kKnownAccount = 0;  // the game has received this account at an earlier login
    if (login.request.type() == kKnownAccount) owned.is = true;
    // The player has changed from the account `replaced` to this account.
    if (const auto replaced = server.Find(std::exchange(owned.instead, "")))
      replaced->state<OwnedState>().is = false;
  });
  server.Handle<CCLoginConfirmRequest>(
      [](Account& account, auto&) { account.state<OwnedState>().is = true; });
  server.AddCommand("accounts N", "fails unless exactly N accounts are used by a game",
                    [&server](const Command& command) {
                      int64_t players = 0;
                      for (const auto& [id, account] : server.Accounts())
                        players += !account->isBot && account->state<OwnedState>().is;
                      if (players != command.Number(0))
                        throw Command::Error(fmt::format("games use {} accounts", players));
                    });
  for (const Portrait& portrait : kPortraits)
    server.AddPage(std::string("/") + portrait.facebookId, [portrait](const TestServer::WebRequest&) {
      const auto image = readFile(std::string(PORTRAITS_FOLDER) + "/" + portrait.name + ".png");
      return image ? TestServer::WebPage{*image} : TestServer::WebPage{"", 404};
    });
  server.on<ServerStarted>([&server](ServerStarted&) {
    for (const auto& [id, account] : server.Accounts())
      if (account->state<LeavingState>().gone > 0) ScheduleDeletion(server, *account);
  });
}
