#include "server/house/Fees.h"

#include "server/house/TestServer.h"

/// Checks that every fee has led to a match or was returned.
void Fees(TestServer& server) {
  server.AddCommand(
      "fees", "fails unless the player has played for each fee, or has it back", [](const Order& order) {
        const auto& fees = order.Player().state<PaidFees>();
        if (fees.taken != fees.played + fees.returned)
          throw Order::Error(
              fmt::format("fees of {} were taken: {} for matches that were played, and {} came back",
                          fees.taken, fees.played, fees.returned));
      });
}
