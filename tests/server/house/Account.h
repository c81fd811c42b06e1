#pragma once
#include <memory>
#include <string>

#include "proto/CodeOf.h"
#include "proto/Messages.h"
#include "proto/poolproto.h"
#include "server/house/State.h"
#include "server/line/Client.h"

/// A player, as the record that goes to the game: what one buys is in it, what one spends is gone. What a
/// feature wants to know about the player besides, it keeps in a state of its own.
struct Account : std::enable_shared_from_this<Account> {
  CCPlayer player;
  std::string token;             ///< with which the player proves to be the one
  std::weak_ptr<Client> client;  ///< where the player is now, if at all

  const std::string& Id() const { return player.id(); }
  bool IsHere() const { return !client.expired(); }

  /// Made when first asked for; saved with the account when the struct says `SAVED`.
  template <class T>
  T& state() {
    isTouched = true;
    return states.Get<T>();
  }

  /// Takes the price: type 0 coins, 1 gems, 4 cue pieces, from 1000 on goods of an activity. The answer's
  /// result: 0, or what is missing.
  int Pay(int priceType, int64_t price);
  /// Adds one item of any type; see the item types in poolproto.proto. Bonuses go through `Gift`.
  void Give(int type, int id, int64_t num);
  void UseCue(int id);  ///< for one shot
  /// Vouchers, festival coins, letters: the types from 1000 on. Everything else is in the record.
  int64_t& Goods(int type, int id = 0);

  CCCueData* Cue(int id);  ///< null when not owned

  template <class M>
  void Send(const M& message) const {
    Send(CodeOf<M>, message);
  }
  /// With its code, for the few messages that have several.
  void Send(int code, const google::protobuf::Message& message) const;

  bool isBot = false;  ///< one of the house's people; they say so anew at each start

  States states;
  bool isTouched = true;  ///< `states` may have changed since they were saved
};
