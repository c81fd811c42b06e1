#pragma once

#include "proto/login.fwd.h"

/// Two values that the server may change at login.
struct ServerConfigureData {
  /// Free spins after which the player gets a special offer; -1: no offer.
  inline static int FREE_SPIN_SPECIAL_OFFER_INTERVAL = 10;
  /// The server waits this much longer for a shot than the player sees: ms. Durations in its messages include
  /// this time, end times don't.
  inline static int SERVER_ROUND_TIME_ADD = 5000;

  /// A value of 0 changes nothing.
  static void Update(const CCServerConfigData& config);
};
