#pragma once
#include <nlohmann/json.hpp>
#include <string>

#include "../../tools/bundle/Packed.h"  // `Packed`, for the tests that include this file

/// Returns a bundle that contains one file. src/engine/scene/Bundle.cpp describes the format. The index must
/// be shorter than 256 bytes, because only the first byte of its length is set.
inline std::string Bundled(const std::string& name, const std::string& content) {
  const std::string index = nlohmann::json{{name, {0, content.size()}}}.dump();
  return "FMB1" + std::string{char(index.size()), 0, 0, 0} + index + content;
}
