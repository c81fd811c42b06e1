/*
 * Turns both kinds of account into JSON text and back. One template does the writing, as the
 * classes differ only in their `PrefsKey` and `MEMBERS`. The text contains the tokens, so it must
 * not be logged either.
 */
#include "data/records/PlayerBasicInfo.h"

#include "data/records/RecordJson.h"

namespace {

template <class Identity>
std::string IdentityText(const Identity& identity) {
  auto json = ToRecordJson(identity);
  json["PrefsKey"] = Identity::PrefsKey;  // part of the stored format; the game never reads it
  return RecordText(json);
}

}  // namespace

std::string GuestPlayerInfo::ToJsonString() const { return IdentityText(*this); }
std::string FacebookPlayerInfo::ToJsonString() const { return IdentityText(*this); }

std::vector<std::string> GuestPlayerInfo::ReadJsonString(std::string_view text) {
  return ReadRecordText(text, *this);
}
std::vector<std::string> FacebookPlayerInfo::ReadJsonString(std::string_view text) {
  return ReadRecordText(text, *this);
}
