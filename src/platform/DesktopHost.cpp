/*
 * Answers the calls that the game makes to its platform, on a desktop computer. The constructor
 * reads the settings files and then the command line, and `Call` picks the answer by the method's
 * name, mostly from these values. For Facebook and the IP address, the result goes to
 * `Platform::Callback` before `Call` returns, and `Call` itself returns an empty value.
 */
#include "platform/DesktopHost.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>

#include "core/log/Debuger.h"
#include "engine/input/Touch.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/scene/Resources.h"
#include "platform/Platform.h"

namespace {
constexpr std::string_view kTag = "DesktopHost";

/// Methods that open a web page, and the page's name in the settings.
constexpr std::pair<std::string_view, std::string_view> kPages[] = {
    {"internalRating", "rate"},
    {"internalUpdateVersion", "update"},
    {"internalMoreGames", "moreGames"},
    {"internalFacebookShare", "share"},
    {"internalTwitterShare", "share"},
    {"internalPushGame", "otherGame"},
    {"internalPrivacyPolicy", "PrivacyPolicyUrl"},
    {"internalTermsOfService", "TermsOfServiceUrl"},
};
std::string FacebookFile() { return dataFolder() + "/facebook.json"; }
}  // namespace

DesktopHost::DesktopHost(const std::vector<std::string>& arguments)
    : apiLevel_(Platform::MIN_ANDROID_SDK_VERSION) {
  // Must come before the arguments, which replace values from the files.
  ReadSettings();
  for (size_t i = 0; i < arguments.size(); ++i) {
    if (arguments[i] == "--stand-ins") hasStandIns_ = true;
    if (arguments[i] == "--log") StartLog();
    // The options above stand alone. Those below need a next argument, which the last one doesn't
    // have.
    if (i + 1 == arguments.size()) break;
    if (arguments[i] == "--server") SetServer(arguments[i + 1]);
    if (arguments[i] == "--web") web_ = arguments[i + 1];
    if (arguments[i] == "--authority") setHttpAuthority(arguments[i + 1]);
  }
  touch().onBack.connect(*this, [] { Platform::Callback("OnBack"); });
}

void DesktopHost::ReadSettings() {
  nlohmann::json settings = nlohmann::json::object();
  // The later file wins key by key, and a null in it removes the key, so that the default below
  // applies.
  for (const std::string& file : {assetRoot() + "/host.json", dataFolder() + "/settings.json"})
    if (const auto text = readTextFile(file))
      tryCall(file, [&] {
        settings.merge_patch(nlohmann::json::parse(*text, nullptr, /*allow_exceptions=*/true,
                                                   /*ignore_comments=*/true));
      });
  // A value of the wrong type throws, and the lines after it are then skipped: the members there
  // keep their earlier values.
  tryCall("settings.json", [&] {
    if (settings.contains("server")) SetServer(settings["server"]);
    pictures_ = settings.value("pictures", "");
    adEvents_ = settings.value("adEvents", "");
    uploadToCustom_ = settings.value("uploadToCustom", true);
    uploadToFirebase_ = settings.value("uploadToFirebase", true);
    apiLevel_ = settings.value("apiLevel", apiLevel_);
    if (settings.value("log", false)) StartLog();
    pages_ = settings.value("pages", std::map<std::string, std::string, std::less<>>());
  });
}

void DesktopHost::StartLog() {
  Debuger::EnableLog = Debuger::EnableSave = true;
  Debuger::CaptureEngineLog();  // also errors from before the game has started
}

void DesktopHost::SetServer(const std::string& hostAndPort) {
  constexpr int32_t kMaxPort = 65535;
  const size_t colon = hostAndPort.rfind(':');
  const std::string port = colon == std::string::npos ? "" : hostAndPort.substr(colon + 1);
  int32_t number = port_;
  const auto parsed = std::from_chars(port.data(), port.data() + port.size(), number);
  const bool isNumber = parsed.ec == std::errc() && parsed.ptr == port.data() + port.size();
  // An empty text clears the server and keeps the port. Otherwise, all that follows the last colon
  // must be a number from 1 to 65535: "host:80x" and "host:70000" are refused, and the old server
  // and port stay.
  const bool isValid = hostAndPort.empty() || (isNumber && number > 0 && number <= kMaxPort);
  if (!isValid || colon == 0)
    return Debuger::LogError(kTag, "not a server address with a port: {}", hostAndPort);
  server_ = hostAndPort.substr(0, colon);
  port_ = number;
}

// Returns `nullopt` for a method that isn't known here, and an empty `HostValue` for one that is
// done but has no result.
std::optional<HostValue> DesktopHost::Call(std::string_view method, std::span<const HostValue> arguments) {
  for (auto [pageMethod, page] : kPages)
    if (method == pageMethod) {
      OpenPage(PageOf(method));
      return HostValue();
    }
  const bool hasFacebook = fileExists(FacebookFile());
  // While the Facebook file exists, a lower API level from the settings is raised to the minimum
  // for Facebook.
  if (method == "internalSdkVersion")
    return hasFacebook ? std::max(apiLevel_, Platform::FACEBOOK_MIN_ANDROID_SDK_VERSION) : apiLevel_;
  if (method == "internalHasFacebook") return hasFacebook;
  if (HandleFacebook(method)) return HostValue();
  if (method == "internalGetServerAddr") return server_;
  if (method == "internalGetServerPort") return port_;
  if (method == "internalSetServer") {
    SetServer(std::get<std::string>(arguments[0]));
    return HostValue();
  }
  // If `web_` is set, it replaces the addresses of both the pictures and the ad events from the
  // settings.
  if (method == "internalGetWebAddr") return web_.empty() ? pictures_ : web_;
  if (method == "internalGetAdEventsAddr") return web_.empty() ? adEvents_ : web_ + "/events";
  if (method == "internalUploadToCustom") return uploadToCustom_;
  if (method == "internalUploadToFirebase") return uploadToFirebase_;
  if (method == "internalHasStandIns") return int32_t(hasStandIns_);
  // The argument is the name of a method in `kPages`, such as "internalRating", not the name of a
  // page.
  if (method == "internalHasPage") return !PageOf(std::get<std::string>(arguments[0])).empty();
  if (method == "internalGetIp") {
    SendIp();
    return HostValue();
  }
  if (method == "showToastShort") {
    Platform::onToast.Invoke(std::get<std::string>(arguments[0]));
    return HostValue();
  }
  return std::nullopt;
}

// Returns false for other methods, so that `Call` goes on with its own. The file is read anew each
// time, so a changed "answer" counts from the next call on.
bool DesktopHost::HandleFacebook(std::string_view method) {
  const bool isLink = method == "internalFacebookLink", isUnlink = method == "internalFacebookUnlink";
  if (!isLink && !isUnlink && method != "internalGetFacebookFriends") return false;
  const auto text = readTextFile(FacebookFile());
  // A broken file doesn't throw here: the result is then no object, and each field gets its
  // default.
  const auto file =
      nlohmann::json::parse(text.value_or(""), nullptr, /*allow_exceptions=*/false, /*ignore_comments=*/true);
  const auto field = [&file](const char* key) {
    return file.is_object() && file.contains(key) ? file[key] : nlohmann::json("");
  };
  const nlohmann::json user = {{"id", field("id")}, {"name", field("name")}, {"token", field("token")}};
  if (!isLink) {
    Platform::Callback(isUnlink ? "Callback_FacebookUnlink" : "Callback_GetFacebookFriends",
                       isUnlink ? user.dump() : nlohmann::json{{"datas", field("friends")}}.dump());
  } else if (field("answer") == "cancelled") {
    Platform::Callback("Callback_FacebookLoginCancel");
  } else {
    Platform::Callback("Callback_FacebookLink", field("answer") == "failed" ? "" : user.dump());
  }
  return true;
}

std::string DesktopHost::PageOf(std::string_view method) const {
  for (const auto& [pageMethod, name] : kPages) {
    if (method != pageMethod) continue;
    const auto page = pages_.find(name);
    // An address that doesn't begin with https counts as no page: "internalHasPage" then denies
    // it, and `OpenPage` shows its message.
    if (page != pages_.end() && page->second.starts_with("https://")) return page->second;
  }
  return "";
}

void DesktopHost::OpenPage(const std::string& address) {
  if (address.empty() || !openWebPage(address)) Platform::onToast.Invoke("Not available on this device.");
}

/// Sends the address of the first network interface that isn't only for this machine.
void DesktopHost::SendIp() {
  ifaddrs* interfaces = nullptr;
  if (getifaddrs(&interfaces) != 0) return;
  std::string found;
  for (const ifaddrs* entry = interfaces; entry && found.empty(); entry = entry->ifa_next) {
    // An interface may have no address, so the null check must come first. Only IPv4 addresses are
    // taken.
    if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || (entry->ifa_flags & IFF_LOOPBACK))
      continue;
    char text[INET_ADDRSTRLEN] = {};
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr, text, sizeof text);
    found = text;
  }
  // The list belongs to this method and must be freed. `found` holds a copy of the text, so it
  // stays valid.
  freeifaddrs(interfaces);
  Platform::Callback("HandleGetIp", found.empty() ? "127.0.0.1" : found);
}
