#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "proto/poolproto.pb.h"
#include "server/GameServer.h"

/// A player, as the record that goes to the game: what one buys is in it, what one spends is gone.
struct Account {
  com::halvorine::proto::CCPlayer player;
  std::string token;
  com::halvorine::proto::CCCurPlayGameState
      match;  ///< with state 0 while one is on: the game then returns to it

  std::weak_ptr<GameServer::Client> client;  ///< where the player is now, if at all
  std::weak_ptr<Account> opponent;           ///< in a match or just after it; none: the computer
  bool isReady = false;                      ///< for the round
  std::optional<com::halvorine::proto::CCRoundResultStatus> result;  ///< of the round, until it is settled

  std::vector<com::halvorine::proto::CCMailItemEx> mails;
  std::map<std::string, com::halvorine::proto::CCFriendItem> friends;  ///< by id
  std::map<std::string, int64_t> friendRequests;  ///< who wants to be one, and since when

  /// The record of a new player.
  static Account Fresh(const std::string& id, const std::string& token);

  /// Takes the price: type 0 coins, 1 gems, 4 cue pieces. The answer's result: 0, or what is missing.
  int Pay(int priceType, int64_t price);
  /// Adds one item of any type; see the item types in poolproto.proto.
  void Give(int type, int id, int num);
  void Win(int64_t coins, int exp);
  void UseCue(int id);  ///< for one shot

  void Send(int code, const google::protobuf::Message& message) const;

  com::halvorine::proto::CCCueData* Cue(int id);  ///< null when not owned
};
