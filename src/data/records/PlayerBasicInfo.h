/*
 * Holds the id and token of an account, for a guest or a Facebook login. Both start with the
 * invalid values from `Var`, and `IsValid` looks only at the id, not at the token. Each subclass
 * lists its own stored fields and does its own JSON conversion.
 */
#pragma once
#include "core/values/Var.h"
#include "data/records/RWData.h"

/// An account that this device can log in with.
class PlayerBasicInfo : public RWData {
 public:
  std::string Id = Var::INVALID_UID;
  std::string Token = Var::INVALID_TOKEN;  ///< a credential: never logged

  void Update(const std::string& id, const std::string& token) {
    Id = id;
    Token = token;
  }
  /// Returns whether the server has assigned an account.
  bool IsValid() const { return !Id.empty() && Id != Var::INVALID_UID; }
};

class GuestPlayerInfo : public PlayerBasicInfo {
 public:
  static constexpr std::string_view PrefsKey = "GuestPlayerInfo";
  // Includes the fields of the base class, which has no list of its own.
  MEMBERS(Id, Token)

  void Reset() { Update(Var::INVALID_UID, Var::INVALID_TOKEN); }

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;
};

class FacebookPlayerInfo : public PlayerBasicInfo {
 public:
  static constexpr std::string_view PrefsKey = "FacebookPlayerInfo";
  std::string FacebookId = Var::INVALID_FACEBOOK_ID;
  std::string FacebookToken;  ///< a credential: never logged
  std::string FacebookName;
  MEMBERS(Id, Token, FacebookId, FacebookToken, FacebookName)

  using PlayerBasicInfo::Update;
  // Leaves `FacebookToken` and `FacebookName` unchanged. The inner call reaches the base class
  // through the `using` declaration; without it, this overload would hide the one with two
  // parameters.
  void Update(const std::string& id, const std::string& token, const std::string& facebookId) {
    Update(id, token);
    FacebookId = facebookId;
  }
  void SetToken(const std::string& token) { FacebookToken = token; }

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;
};
