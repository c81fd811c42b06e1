#pragma once
#include <memory>
#include <string>

#include "proto/CodeOf.h"
#include "proto/Messages.h"
#include "proto/poolproto.h"
#include "server/core/States.h"
#include "server/net/Client.h"

/// The account of a player or a bot. `player` is the record that the game receives: coins, level, items. A
/// feature stores everything else about the player in a state of its own, see `state`.
struct Account : std::enable_shared_from_this<Account> {
  CCPlayer player;
  std::string token;             ///< secret that a login must contain
  std::weak_ptr<Client> client;  ///< the player's game, while it is connected

  const std::string& Id() const { return player.id(); }
  bool IsOnline() const { return !client.expired(); }

  /// Returns the data of a feature about this player. It is created at the first call, and saved with the
  /// account if the struct contains `SAVED`.
  template <class T>
  T& state() {
    hasUnsavedStates = true;
    return states.Get<T>();
  }

  /// Subtracts a price from the player's balance. Item types: 0 coins, 1 gems, 4 piece coins, from 1000 on
  /// goods of an activity. Returns the result for the answer: 0, or the error that says what the player
  /// lacks.
  int Pay(int priceType, int64_t price);
  /// Adds items of any type; the types are listed in poolproto.proto. For bonuses use `GiveBonus`.
  void Give(int type, int id, int64_t num);
  /// Uses up one shot of the cue's durability. If none is left, and the player has chosen automatic
  /// recharging, the player pays for it.
  void UseCue(int id);
  /// The amount of an activity's goods: types from 1000 on, such as vouchers, festival coins and letters. All
  /// other items are in `player`.
  int64_t& Goods(int type, int id = 0);

  CCCueData* Cue(int id);  ///< null if the player doesn't own it

  template <class M>
  void Send(const M& message) const {
    Send(CodeOf<M>, message);
  }
  /// With an explicit code, for the few messages that have several.
  void Send(int code, const google::protobuf::Message& message) const;

  bool isBot = false;  ///< not saved: each bot sets it at the start

  States states;
  bool hasUnsavedStates = true;  ///< `states` may have changed since they were saved
};

/// Returns whether the player has never won an online match.
bool IsNewcomer(const CCPlayer& player);
