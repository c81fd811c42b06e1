#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class Atlas;

/// A layout that came in a package, with the pictures that came with it.
struct BundleLayout {
  std::string json;
  std::shared_ptr<Atlas> atlas;  ///< bears the package's name
};

/// All of a package is judged before a node or a texture of it is made. One that may do more than show an
/// offer, or that is larger than one can be, is refused whole, with one line in the log.
std::optional<BundleLayout> ReadBundleLayout(const std::string& bundleFile, const std::string& name);

/// What is wrong with a layout from the package `name`; empty: it may be made.
std::string JudgeLayout(std::string_view json, const std::string& name);
