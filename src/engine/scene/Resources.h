#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Atlas;
struct SoundClip;

// Built-in and downloaded content by resource path without extension. Missing, or of another kind: the answer
// is empty, quietly, and the next call looks again.

/// The folder with the game's built-in content; found beside the program unless set.
const std::string& assetRoot();
void setAssetRoot(std::string folder);

/// "Datas/VsMode" and "Brenn/_ConfigData/..." are in tables/; the text as it stands in the file, bytes and
/// all.
std::optional<std::string> findText(std::string_view path);
std::shared_ptr<Atlas> findAtlas(std::string_view name);
/// Every atlas that the first screens need, in the order of their names. Those in atlas/later open when a
/// picture names them first, as in "vip:VIP_Card_01_ICON".
void loadAtlases();
/// From now on the packages that the game else downloads count as part of it, layouts and pictures: for tools
/// and tests. Their content lies in bundles/<package>.
void includePackages();
/// Folders below the content folder where layouts are: "layouts", and those of the packages if included.
std::vector<std::string> layoutFolders();
std::shared_ptr<const SoundClip> findSound(std::string_view name);

/// One downloaded file with texts, an atlas and layouts: an index, then the files.
/// What was taken from it stays usable after it is closed.
class Bundle {
 public:
  virtual ~Bundle() = default;
  virtual std::vector<std::string> names() const = 0;
  virtual std::optional<std::string> text(std::string_view name) const = 0;
  virtual std::shared_ptr<Atlas> atlas(std::string_view name) const = 0;
  /// As it was packed, by its whole name: "PromotCueDlg.json". Layouts are judged before they are made: see
  /// data/downloads/BundleLayout.h.
  virtual std::optional<std::string> file(std::string_view name) const = 0;
};
std::shared_ptr<Bundle> openBundle(const std::string& file);
