#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "server/core/TestServer.h"

/// Logs players in. A new player gets an account, and a known player must send the right token. If the
/// server doesn't know the player's id, for example because the server's data was deleted, it creates a new
/// account with this id.
void Login(TestServer& server) {
  server.HandleFromAnyClient<CCLoginRequest>([&server](Client& client, const CCLoginRequest& request) {
    constexpr int kCreateAccount = 1;
    constexpr size_t kMaxIdLength = 40;
    const bool isNew = request.type() == kCreateAccount;
    const std::string& id = request.user_id();
    const bool isPossibleId =
        isPlainFileName(id) && id.size() <= kMaxIdLength;  // it names the account's file
    if (!isNew && !isPossibleId) {
      CCLoginResponse refusal;
      refusal.mutable_status()->set_status(Var::STATUS_ERROR);
      refusal.set_old_user(true);
      return client.Send(refusal);
    }
    auto account = isNew ? server.CreateAccount() : server.Find(id);
    if (!account) {
      account = server.CreateAccount(id);
      account->token = request.token();
    }

    CCLoginResponse answer;
    answer.mutable_status()->set_status(Var::STATUS_OK);
    answer.set_old_user(!isNew);
    answer.set_curr_timestamp(server.Now());
    answer.set_version_state(Var::VERSION_STATE_VALID);
    answer.set_server_version("2.2.5");
    answer.mutable_other()->set_check_file_result(0);  // required, but the game ignores it
    if (!isNew && account->token != request.token()) {
      answer.set_token_state(Var::TOKEN_STATE_INVALID);
      return client.Send(answer);
    }
    answer.set_token_state(isNew ? Var::TOKEN_STATE_NEW_CHECK : Var::TOKEN_STATE_VALID);
    answer.set_token(account->token);
    server.OnLoggedIn(client, account);
    server.Raise(LoggedIn{*account, request, answer});
    *answer.mutable_player() = account->player;
    client.Send(answer);
  });

  server.on<NewAccount>([](NewAccount& event) {
    auto& player = event.account.player;
    const std::string digits = "0000" + player.id();
    player.set_name("guest" + digits.substr(digits.size() - 5));  // this name marks new players in the game
    player.set_coin(500);
    player.set_gem(10);
    player.set_lv(0);
    player.set_region(-1);  // no country
    event.account.Give(Var::ITEM_TYPE_CUE, 0, 1);
    event.account.Give(Var::ITEM_TYPE_TABLE, 0, 1);
    event.account.Give(Var::ITEM_TYPE_BOX, 0, 2);
    event.account.Give(Var::ITEM_TYPE_ICON, 0, 1);
    event.account.Give(Var::ITEM_TYPE_ICON_FRAME, 0, 1);
    event.account.Give(Var::ITEM_TYPE_PLAY_SPIN, 0, 3);
    player.mutable_setting_data()->set_accept_add_friend(true);
    player.mutable_setting_data()->set_show_status_to_friend(true);
    player.mutable_statis_data();
  });
}
