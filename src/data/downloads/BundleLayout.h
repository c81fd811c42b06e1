#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class Atlas;

/// A layout from a downloaded package, with its images.
struct BundleLayout {
  std::string json;
  std::shared_ptr<Atlas> atlas;  ///< has the package's name
};

/// Checks a whole package before anything in it becomes a node or a texture. A package that can do more than
/// show an offer, or that is too large, is refused as a whole, with one line in the log.
std::optional<BundleLayout> ReadBundleLayout(const std::string& bundleFile, const std::string& name);

/// Returns what is wrong with a layout from the package `name`; empty if it can be used.
std::string ValidateLayout(std::string_view json, const std::string& name);
