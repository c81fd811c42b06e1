#include "server/house/TestServer.h"

/// The VIP card. The player gets points with new levels and with packs from the store; see `GiftVipPoints`.
void Vip(TestServer& server) {
  server.on<NewAccount>([](NewAccount& made) { made.account.player.mutable_vip_data()->set_init(true); });
  server.Take<CCVipTransferShowOverRequest>(
      94, [](auto& account, auto&) { account.player.mutable_vip_data()->set_transfer_show(false); });

  server.AddCommand("vip POINTS", "points for the player's VIP card",
                    [](const Order& order) { GiftVipPoints(order.Player(), order.Number(0)); });
  server.AddCommand("vip inherit", "the next login tells of points from a former card",
                    [](const Order& order) {
                      auto& vip = *order.Player().player.mutable_vip_data();
                      vip.set_transfered(true);
                      vip.set_transfer_show(true);
                    });
}
