/*
 * Finds tables, atlases and sounds by name below one content folder, which is set by
 * `setAssetRoot` or worked out on first use. Atlases and sounds found by name go through
 * `findOrLoad`, so that their users share one copy, while a table is read anew on each call.
 * `includePackages` fills the list of folders that `layoutFolders` and `loadAtlases` read, so it
 * has an effect only on later calls of these.
 */
#include "engine/scene/Resources.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/draw/Atlas.h"
#include "engine/io/Files.h"
#include "engine/io/Sound.h"

namespace {
// The static objects below are never destroyed, so that they can still be used while the process ends.

std::string& assetFolder() {
  static std::string& folder = *new std::string;
  return folder;
}

std::vector<std::string>& packageFolders() {
  static auto& folders = *new std::vector<std::string>;
  return folders;
}

/// Returns the resources that are in use, by path, so that they are loaded only once. A resource is freed
/// with its last user.
template <class T>
std::map<std::string, std::weak_ptr<T>, std::less<>>& cacheOf() {
  // There is one map for each T. `std::less<>` allows a search by string_view without building a
  // string.
  static auto& map = *new std::map<std::string, std::weak_ptr<T>, std::less<>>;
  return map;
}
template <class T, class Load>
std::shared_ptr<T> findOrLoad(std::string_view path, Load&& load) {
  auto& cache = cacheOf<T>();
  if (const auto at = cache.find(path); at != cache.end())
    if (auto resource = at->second.lock()) return resource;
  // Also reached when the entry exists but its last user is gone; the new resource then replaces
  // the expired entry.
  std::shared_ptr<T> resource = load();
  if (resource) cache[std::string(path)] = resource;
  return resource;
}
}  // namespace

const std::string& assetRoot() {
  if (assetFolder().empty()) {
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    // A program /opt/game/play gives /opt/game/assets. If the link can't be read, the current
    // folder takes the place of the program's.
    assetFolder() = (error ? std::filesystem::current_path() : program.parent_path()).string() + "/assets";
  }
  return assetFolder();
}
void setAssetRoot(std::string folder) { assetFolder() = std::move(folder); }

std::optional<std::string> findText(std::string_view path) {
  // "Datas/shop" and "shop" both read tables/shop.txt.
  for (const std::string_view start : {"Datas/", "Brenn/_ConfigData/"})
    if (path.starts_with(start)) path.remove_prefix(start.size());
  return readFile(assetRoot() + "/tables/" + std::string(path) + ".txt");
}

std::shared_ptr<Atlas> findAtlas(std::string_view name) {
  return findOrLoad<Atlas>(
      name, [&] { return Atlas::load(assetRoot() + "/atlas/" + std::string(name) + ".json"); });
}

void includePackages() {
  packageFolders().clear();
  std::error_code error;
  // With `error`, a missing folder gives an empty loop instead of an exception.
  for (const auto& folder : std::filesystem::directory_iterator(assetRoot() + "/bundles", error))
    packageFolders().push_back("bundles/" + folder.path().filename().string());
  // The file system lists folders in no particular order; sorting gives the same order on each
  // run.
  std::sort(packageFolders().begin(), packageFolders().end());
}

std::vector<std::string> layoutFolders() {
  std::vector<std::string> folders{"layouts"};
  folders.insert(folders.end(), packageFolders().begin(), packageFolders().end());
  return folders;
}

void loadAtlases() {
  std::vector<std::string> names;
  std::error_code error;
  // Doesn't go into subfolders, so the atlases in atlas/later stay out.
  for (const auto& file : std::filesystem::directory_iterator(assetRoot() + "/atlas", error))
    if (file.path().extension() == ".json") names.push_back(file.path().stem().string());
  std::sort(names.begin(), names.end());
  for (const auto& name : names)
    if (auto atlas = findAtlas(name)) atlases().add(std::move(atlas));
  // These atlases bypass the cache, so one with the name of a built-in atlas doesn't get mixed up
  // with it.
  for (const auto& folder : packageFolders())
    for (const auto& file : listFiles(assetRoot() + "/" + folder, ".atlas"))
      atlases().add(Atlas::load(assetRoot() + "/" + folder + "/" + file));
  // "vip" loads atlas/later/vip.json and is cached as "later/vip".
  atlases().loadAtlas = [](std::string_view name) { return findAtlas("later/" + std::string(name)); };
}

std::shared_ptr<const SoundClip> findSound(std::string_view name) {
  return findOrLoad<const SoundClip>(name, [&]() -> std::shared_ptr<const SoundClip> {
    // The first file that exists wins, sounds before music and .wav before .ogg, even if it then
    // can't be loaded.
    for (const char* folder : {"/sounds/", "/music/"})
      for (const char* ending : {".wav", ".ogg"}) {
        const std::string file = assetRoot() + folder + std::string(name) + ending;
        std::error_code error;
        if (std::filesystem::exists(file, error)) return loadSound(file);
      }
    return nullptr;
  });
}
