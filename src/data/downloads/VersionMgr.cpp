/*
 * Decides from Var::version_state, and from the places of two versions in a fixed list, whether
 * the client must be updated. CheckVersionVaild and CheckVersionCompatitable can also change
 * IS_FORCE_UPDATE; IsBestVersion and IsVersionValid only read the state. IsServerAtLeast doesn't
 * use the list and compares the numbers themselves.
 */
#include "data/downloads/VersionMgr.h"

#include <algorithm>
#include <climits>
#include <iterator>
#include <vector>

#include "core/values/Var.h"

namespace {
constexpr std::string_view kVersions[] = {
    "1.0.0", "1.0.1", "1.0.2", "1.0.3", "1.1.0", "1.2.0", "1.2.1", "1.3.0", "1.3.1", "1.3.2",
    "1.3.3", "1.3.4", "1.3.5", "1.4.0", "1.4.1", "1.4.2", "1.4.3", "1.4.4", "1.4.5", "1.4.6",
    "2.0.0", "2.0.1", "2.1.0", "2.1.1", "2.2.0", "2.2.1", "2.2.2", "2.2.3", "2.2.4", "2.2.5"};
}

int VersionMgr::ClientVersionCode() {
  const auto* found = std::find(std::begin(kVersions) + 1, std::end(kVersions), CLIENT_VERSION);
  return found == std::end(kVersions) ? -1 : int(found - std::begin(kVersions)) - 1;
}

int VersionMgr::ServerVersionCode() {
  const auto* found = std::find(std::begin(kVersions), std::end(kVersions), SERVER_VERSION);
  // An unknown server version is above every client code, so the comparison in CheckVersionVaild
  // fails.
  return found == std::end(kVersions) ? INT_MAX : int(found - std::begin(kVersions));
}

bool VersionMgr::IsServerAtLeast(std::string_view version) {
  const auto numbers = [](std::string_view text) {
    std::vector<int> parts(1);
    for (const char c : text)
      if (c == '.')
        parts.push_back(0);
      else if (c >= '0' && c <= '9' && parts.back() < 100000)  // the limit prevents an overflow
        parts.back() = parts.back() * 10 + c - '0';
    return parts;
  };
  // Vectors are compared number by number, so "2.10.0" is above "2.9.5". If all numbers of the
  // shorter one match, it is the lower one: "2.1" is below "2.1.0".
  return numbers(SERVER_VERSION) >= numbers(version);
}

bool VersionMgr::CheckVersionVaild() {
  const bool valid =
      Var::version_state != Var::VERSION_STATE_INVALID || ClientVersionCode() >= ServerVersionCode();
  IS_FORCE_UPDATE = !valid;
  return valid;
}

bool VersionMgr::CheckVersionCompatitable() {
  // In any other state, IS_FORCE_UPDATE keeps its value.
  if (Var::version_state != Var::VERSION_STATE_COMPATITABLE) return false;
  IS_FORCE_UPDATE = false;
  return true;
}

bool VersionMgr::IsBestVersion() { return Var::version_state == Var::VERSION_STATE_VALID; }
bool VersionMgr::IsVersionValid() { return Var::version_state != Var::VERSION_STATE_INVALID; }
