#include "server/core/TestServer.h"

/// The VIP card. The player gets points for new levels and for purchases with money; see `GiveVipPoints`.
void Vip(TestServer& server) {
  // The game doesn't read `init`.
  server.on<NewAccount>([](NewAccount& made) { made.account.player.mutable_vip_data()->set_init(true); });
  server.Handle<CCVipTransferShowOverRequest>(
      [](auto& account, auto&) { account.player.mutable_vip_data()->set_transfer_show(false); });

  server.AddCommand("vip POINTS", "adds points to the player's VIP card",
                    [](const Command& command) { GiveVipPoints(command.Player(), command.Number(0)); });
  server.AddCommand("vip inherit", "the next login shows the dialog about points from an older card",
                    [](const Command& command) {
                      auto& vip = *command.Player().player.mutable_vip_data();
                      vip.set_transfered(true);
                      vip.set_transfer_show(true);
                    });
}
