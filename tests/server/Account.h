#pragma once
#include <string>

#include "proto/poolproto.pb.h"

/// A player, as the record that goes to the game: what one buys is in it, what one spends is gone.
struct Account {
  com::halvorine::proto::CCPlayer player;
  std::string token;
  com::halvorine::proto::CCCurPlayGameState
      match;  ///< with state 0 while one is on: the game then returns to it

  /// The record of a new player.
  static Account Fresh(const std::string& id, const std::string& token);

  /// Takes the price: type 0 coins, 1 gems, 4 cue pieces. The answer's result: 0, or what is missing.
  int Pay(int priceType, int64_t price);
  /// Adds one item of any type; see the item types in poolproto.proto.
  void Give(int type, int id, int num);
  void Win(int64_t coins, int exp);

  com::halvorine::proto::CCCueData* Cue(int id);  ///< null when not owned
};
