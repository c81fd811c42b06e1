#include "server/features/Files.h"

#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"

namespace {

std::string PackageFile(const std::string& name) { return assetRoot() + "/packages/" + name + ".zip"; }
std::string TableFile(const std::string& name) { return assetRoot() + "/tables/" + name; }

TestServer::Page Send(const std::string& folder, const TestServer::Visit& visit) {
  // The game appends a number to the address, to avoid caches
  const auto path = visit.path.substr(0, visit.path.find('?'));
  const auto name = path.substr(path.rfind('/') + 1);
  const auto bytes = isPlainFileName(name) ? readFile(assetRoot() + folder + name) : std::nullopt;
  return bytes ? TestServer::Page{*bytes} : TestServer::Page{"", 404};
}

/// The type of a package that every game downloads: images (0) or a cue (1). -1: the package is only
/// downloaded when another message names it.
int KindOf(const std::string& name) {
  if (name.starts_with("Cue") && name.find_first_not_of("0123456789", 3) == name.npos) return 1;
  return name.ends_with("Atlas") || name.find("CueAtlas_") != name.npos ? 0 : -1;
}

}  // namespace

std::optional<CCFileItem> Package(const TestServer& server, const std::string& name) {
  const auto bytes = server.webAddress.empty() ? std::nullopt : readFile(PackageFile(name));
  if (!bytes) return {};
  CCFileItem file;
  file.set_name(name + ".zip");
  file.set_md5(md5Of(*bytes));
  file.set_url(server.webAddress + "/packages/" + name + ".zip");
  file.set_rs_type_type(0);
  file.set_rs_size(int32_t(bytes->size()));
  return file;
}

/// Tells the game at login what to download: tables that have changed since the game was built, and the
/// packages that every game needs.
void Files(TestServer& server) {
  server.Web("/packages", [](const TestServer::Visit& visit) { return Send("/packages/", visit); });
  server.Web("/tables", [](const TestServer::Visit& visit) { return Send("/tables/", visit); });

  const auto offers = std::make_shared<bool>(true);
  server.AddCommand("packages on", "offers the packages of pictures",
                    [offers](const Order&) { *offers = true; });
  server.AddCommand("packages off", "the next login hears of none",
                    [offers](const Order&) { *offers = false; });

  server.on<LoggedIn>([&server, offers](LoggedIn& login) {
    if (server.webAddress.empty()) return;
    auto& answer = *login.answer.mutable_other();
    for (const auto& theirs : login.request.other().file_items()) {
      const auto digest = isPlainFileName(theirs.name()) ? md5OfFile(TableFile(theirs.name())) : "";
      if (digest.empty() || digest == theirs.md5()) continue;
      auto& file = *answer.add_file_items();
      file.set_name(theirs.name());
      file.set_md5(digest);
      file.set_url(server.webAddress + "/tables/" + theirs.name());
    }
    if (!*offers) return;
    for (const auto& file : listFiles(assetRoot() + "/packages", ".zip")) {
      const auto name = file.substr(0, file.rfind('.'));
      if (KindOf(name) < 0) continue;
      if (auto package = Package(server, name)) {
        package->set_rs_type_type(KindOf(name));
        *answer.add_rs_file_items() = *package;
      }
    }
  });
}
