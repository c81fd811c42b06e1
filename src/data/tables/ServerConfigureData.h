#pragma once

#include "proto/login.fwd.h"

/// Two values that the server may change at login.
struct ServerConfigureData {
  /// Free spins after which the player gets a special offer; -1: no offer.
  inline static int FREE_SPIN_SPECIAL_OFFER_INTERVAL = 10;
  inline static int SERVER_ROUND_TIME_ADD = 5000;  ///< ms that the server adds to a round's time

  /// A value of 0 changes nothing.
  static void Update(const CCServerConfigData& config);
};
