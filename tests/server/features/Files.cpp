#include "server/features/Files.h"

#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"

namespace {

std::string PackageFile(const std::string& name) { return assetRoot() + "/packages/" + name + ".zip"; }
std::string TableFile(const std::string& name) { return assetRoot() + "/tables/" + name; }

TestServer::WebPage SendFile(const std::string& folder, const TestServer::WebRequest& request) {
  // The game appends "?p=" and a random number to the address, to avoid caches.
  const auto path = request.path.substr(0, request.path.find('?'));
  const auto name = path.substr(path.rfind('/') + 1);
  const auto bytes = isPlainFileName(name) ? readFile(assetRoot() + folder + name) : std::nullopt;
  return bytes ? TestServer::WebPage{*bytes} : TestServer::WebPage{"", 404};
}

// CCFileItem.rs_type_type
constexpr int kImages = 0, kCue = 1;

/// The type of a package that every game downloads after the login. Empty if the package is only downloaded
/// when another message names it.
std::optional<int> LoginPackageType(const std::string& name) {
  constexpr std::string_view kCuePrefix = "Cue";  // followed by the cue's id
  if (name.starts_with(kCuePrefix) && name.find_first_not_of("0123456789", kCuePrefix.size()) == name.npos)
    return kCue;
  if (name.ends_with("Atlas") || name.find("CueAtlas_") != name.npos) return kImages;
  return {};
}

}  // namespace

std::optional<CCFileItem> Package(const TestServer& server, const std::string& name) {
  const auto bytes = server.webAddress.empty() ? std::nullopt : readFile(PackageFile(name));
  if (!bytes) return {};
  CCFileItem file;
  file.set_name(name + ".zip");
  file.set_md5(md5Of(*bytes));
  file.set_url(server.webAddress + "/packages/" + name + ".zip");
  file.set_rs_type_type(kImages);
  file.set_rs_size(int32_t(bytes->size()));
  return file;
}

/// Tells the game at login what to download: tables that have changed since the game was built, and the
/// packages that every game needs.
void Files(TestServer& server) {
  server.AddPage("/packages",
                 [](const TestServer::WebRequest& request) { return SendFile("/packages/", request); });
  server.AddPage("/tables",
                 [](const TestServer::WebRequest& request) { return SendFile("/tables/", request); });

  const auto offersPackages = std::make_shared<bool>(true);
  server.AddCommand("packages on", "games download packages with images from the next login on",
                    [offersPackages](const Command&) { *offersPackages = true; });
  server.AddCommand("packages off", "games download no packages from the next login on",
                    [offersPackages](const Command&) { *offersPackages = false; });

  server.on<LoggedIn>([&server, offersPackages](LoggedIn& login) {
    if (server.webAddress.empty()) return;
    auto& answer = *login.answer.mutable_other();
    for (const auto& known : login.request.other().file_items()) {
      const auto digest = isPlainFileName(known.name()) ? md5OfFile(TableFile(known.name())) : "";
      if (digest.empty() || digest == known.md5()) continue;
      auto& file = *answer.add_file_items();
      file.set_name(known.name());
      file.set_md5(digest);
      file.set_url(server.webAddress + "/tables/" + known.name());
    }
    if (!*offersPackages) return;
    for (const auto& file : listFiles(assetRoot() + "/packages", ".zip")) {
      const auto name = file.substr(0, file.rfind('.'));
      const auto type = LoginPackageType(name);
      if (!type) continue;
      if (auto package = Package(server, name)) {
        package->set_rs_type_type(*type);
        *answer.add_rs_file_items() = *package;
      }
    }
  });
}
