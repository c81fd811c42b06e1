#include "server/core/Fees.h"

#include "server/core/TestServer.h"

/// Checks that every fee has led to a match or was returned.
void Fees(TestServer& server) {
  server.AddCommand(
      "fees", "fails unless the player has played for each entry fee, or got it back",
      [](const Command& command) {
        const auto& fees = command.Player().state<PaidFees>();
        if (fees.taken != fees.played + fees.returned)
          throw Command::Error(fmt::format(
              "the player has paid {} coins: {} for matches that were played, and {} were returned",
              fees.taken, fees.played, fees.returned));
      });
}
