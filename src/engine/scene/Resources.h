#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Atlas;
struct SoundClip;

// The find functions return built-in content by its path without extension. When a file is missing, the
// result is empty and nothing is logged. The next call looks for the file again. A damaged atlas or sound is
// logged.

/// The folder of the built-in content: "assets" beside the program, unless `setAssetRoot` was called.
const std::string& assetRoot();
void setAssetRoot(std::string folder);

/// Returns the text of a data table. All tables are in the folder tables/, also those whose path starts with
/// "Datas/" or "Brenn/_ConfigData/".
std::optional<std::string> findText(std::string_view path);
std::shared_ptr<Atlas> findAtlas(std::string_view name);
/// Loads the atlases that the first screens need, in the order of their names. An atlas in atlas/later is
/// loaded when a sprite name first refers to it, such as "vip:VIP_Card_01_ICON".
void loadAtlases();
/// Adds the layouts and images in bundles/<package>, which the game otherwise downloads; for tools and tests.
/// Call before `loadAtlases`.
void includePackages();
/// Returns the folders with layouts, relative to the content folder: "layouts", and those of the included
/// packages.
std::vector<std::string> layoutFolders();
std::shared_ptr<const SoundClip> findSound(std::string_view name);

/// A downloaded file that contains texts, an atlas and layouts. What was read from it stays valid when the
/// bundle is destroyed.
class Bundle {
 public:
  virtual ~Bundle() = default;
  virtual std::vector<std::string> names() const = 0;  ///< full names of the files
  /// Returns the file "<name>.txt".
  virtual std::optional<std::string> text(std::string_view name) const = 0;
  virtual std::shared_ptr<Atlas> atlas(std::string_view name) const = 0;
  /// Returns a file by its full name: "PromotCueDlg.json". A layout must be checked before it is built: see
  /// data/downloads/BundleLayout.h.
  virtual std::optional<std::string> file(std::string_view name) const = 0;
};
/// Returns null when the file is missing or damaged. Damage is logged.
std::shared_ptr<Bundle> openBundle(const std::string& file);
