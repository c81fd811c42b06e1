#include "server/features/Files.h"

#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"

namespace {

std::string PackageFile(const std::string& name) { return assetRoot() + "/packages/" + name + ".zip"; }
std::string TableFile(const std::string& name) { return assetRoot() + "/tables/" + name; }

House::Page Send(const std::string& folder, const House::Visit& visit) {
  const auto path =
      visit.path.substr(0, visit.path.find('?'));  // the game adds a number that keeps caches away
  const auto name = path.substr(path.rfind('/') + 1);
  const auto bytes = plainFileName(name) ? readFile(assetRoot() + folder + name) : std::nullopt;
  return bytes ? House::Page{*bytes} : House::Page{"", 404};
}

}  // namespace

std::optional<CCFileItem> Package(const House& house, const std::string& name) {
  const auto bytes = house.webAddress.empty() ? std::nullopt : readFile(PackageFile(name));
  if (!bytes) return {};
  CCFileItem file;
  file.set_name(name + ".zip");
  file.set_md5(md5Of(*bytes));
  file.set_url(house.webAddress + "/packages/" + name + ".zip");
  file.set_rs_type_type(0);
  file.set_rs_size(int32_t(bytes->size()));
  return file;
}

/// What the game downloads: tables that have changed since it was built, and the packages of pictures that
/// everybody needs, which end in "Atlas". The others are named when their time comes.
void Files(House& house) {
  house.Web("/packages", [](const House::Visit& visit) { return Send("/packages/", visit); });
  house.Web("/tables", [](const House::Visit& visit) { return Send("/tables/", visit); });

  const auto offers = std::make_shared<bool>(true);
  house.Obeys("packages on", "offers the packages of pictures", [offers](const Order&) { *offers = true; });
  house.Obeys("packages off", "the next login hears of none", [offers](const Order&) { *offers = false; });

  house.on<LoggedIn>([&house, offers](LoggedIn& login) {
    if (house.webAddress.empty()) return;
    auto& answer = *login.answer.mutable_other();
    for (const auto& theirs : login.request.other().file_items()) {
      const auto digest = plainFileName(theirs.name()) ? md5OfFile(TableFile(theirs.name())) : "";
      if (digest.empty() || digest == theirs.md5()) continue;
      auto& file = *answer.add_file_items();
      file.set_name(theirs.name());
      file.set_md5(digest);
      file.set_url(house.webAddress + "/tables/" + theirs.name());
    }
    if (!*offers) return;
    for (const auto& file : listFiles(assetRoot() + "/packages", "Atlas.zip"))
      if (const auto package = Package(house, file.substr(0, file.rfind('.'))))
        *answer.add_rs_file_items() = *package;
  });
}
