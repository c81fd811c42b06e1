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

/// Opens a package and returns its layout. First checks the whole package, before any node or texture is
/// created. Refuses a package that is too large, or that can do more than show an offer; the log contains the
/// reason.
std::optional<BundleLayout> ReadBundleLayout(const std::string& bundleFile, const std::string& name);

/// Returns what is wrong with a layout from the package `name`; empty if it can be used.
std::string ValidateLayout(std::string_view json, const std::string& name);
