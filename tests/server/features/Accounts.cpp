#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "server/bots/Persons.h"
#include "server/house/TestServer.h"

namespace {

constexpr int64_t kSleeps = 7 * ServerClock::kDay;

struct LeavingState {
  int64_t gone = 0;  ///< time when the account is deleted for good; 0: never
  SAVED(LeavingState, gone)
};

/// Whether a game uses this account. False if the game has never received the login's answer, or if the
/// player has changed to another account.
struct OwnedState {
  bool is = false;
  std::string instead;  ///< id of the account whose player may change to this one
  SAVED(OwnedState, is, instead)
};

Account* LinkedTo(const TestServer& server, const std::string& facebookId) {
  for (const auto& [id, account] : server.Everybody())
    if (account->player.other_data().link_facebook_state() && account->player.face_book_id() == facebookId)
      return account.get();
  return nullptr;
}

/// Deletes the account when its time has come, unless the player has logged in again.
void AwaitEnd(TestServer& server, Account& account) {
  const int64_t gone = account.state<LeavingState>().gone;
  server.clock.At(gone, [&server, id = account.Id(), gone] {
    const auto leaving = server.Find(id);
    if (leaving && leaving->state<LeavingState>().gone == gone) server.Forget(id);
  });
}

void Link(TestServer& server, Account& account, const CCFacebookLinkRequest& request,
          CCFacebookLinkResponse& answer) {
  constexpr int kGems = 25;
  auto& own = *account.player.mutable_other_data();
  if (request.facebook_token().empty() || request.facebook_id().empty())
    return answer.set_result(Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  if (Account* other = LinkedTo(server, request.facebook_id())) {
    if (other == &account) return answer.set_result(Var::RESULT_OK_FACEBOOK_ALREADY_LINKED);
    answer.set_result(Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN);
    account.state<OwnedState>().is = false;  // until the next login to this account
    *answer.mutable_player() = other->player;
    answer.mutable_player()->set_token(other->token);  // the game needs it to log in to that account
    other->state<OwnedState>().instead = account.Id();
    const int64_t gone = other->state<LeavingState>().gone;
    answer.set_is_deleting(gone > 0);
    answer.set_deleting_left_mills(gone > 0 ? int32_t(gone - server.Now()) : 0);
    return;
  }
  account.player.set_face_book_id(request.facebook_id());
  own.set_link_facebook_state(true);
  if (own.link_facebook_rewarded()) return;
  own.set_link_facebook_rewarded(true);
  account.Give(Var::ITEM_TYPE_GEM, 0, kGems);
  answer.set_isreward(true);
}

void Unlink(Account& account, const CCFacebookUnlinkRequest& request, CCFacebookUnlinkResponse& answer) {
  auto& own = *account.player.mutable_other_data();
  if (request.facebook_token().empty()) return answer.set_result(Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  if (!own.link_facebook_state()) return answer.set_result(Var::RESULT_ERR_FACEBOOK_NOT_LINKED);
  if (account.player.face_book_id() != request.facebook_id())
    return answer.set_result(Var::RESULT_ERR_FACEBOOK_UNLINK_NOTMATCH);
  own.set_link_facebook_state(false);
  account.player.clear_face_book_id();
}

}  // namespace

/// Links accounts to Facebook, where every token counts as valid, and deletes accounts.
void Accounts(TestServer& server) {
  server.Answer<CCFacebookLinkRequest, CCFacebookLinkResponse>(
      [&server](auto& account, auto& request, auto& answer) { Link(server, account, request, answer); });
  server.Answer<CCFacebookUnlinkRequest, CCFacebookUnlinkResponse>(
      [](auto& account, auto& request, auto& answer) { Unlink(account, request, answer); });
  server.Answer<CCDeleteAccountRequest, CCDeleteAccountResponse>([&server](auto& account, auto&, auto&) {
    account.template state<LeavingState>().gone = server.Now() + kSleeps;
    account.template state<OwnedState>().is = false;
    AwaitEnd(server, account);
  });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    login.account.state<LeavingState>().gone = 0;
    auto& owned = login.account.state<OwnedState>();
    if (login.request.type() == 0) owned.is = true;
    if (const auto left = server.Find(std::exchange(owned.instead, ""))) left->state<OwnedState>().is = false;
  });
  server.Take<CCLoginConfirmRequest>([](Account& account, auto&) { account.state<OwnedState>().is = true; });
  server.AddCommand("accounts N", "fails unless just so many people have an account",
                    [&server](const Order& order) {
                      int64_t people = 0;
                      for (const auto& [id, account] : server.Everybody())
                        people += !account->isBot && account->state<OwnedState>().is;
                      if (people != order.Number(0))
                        throw Order::Error(fmt::format("there are {} accounts", people));
                    });
  for (const Portrait& portrait : kPortraits)
    server.Web(std::string("/") + portrait.facebookId, [portrait](const TestServer::Visit&) {
      const auto picture = readFile(std::string(HOUSE_PORTRAITS) + "/" + portrait.name + ".png");
      return picture ? TestServer::Page{*picture} : TestServer::Page{"", 404};
    });
  server.on<Opened>([&server](Opened&) {
    for (const auto& [id, account] : server.Everybody())
      if (account->state<LeavingState>().gone > 0) AwaitEnd(server, *account);
  });
}
