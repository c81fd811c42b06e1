#include "data/resources/CueLook.h"

#include <cmath>
#include <cstdio>
#include <map>
#include <string>

#include "data/downloads/AssetFileInfo.h"
#include "engine/scene/Resources.h"

namespace {
Vec3 light(unsigned rgb) {
  const auto one = [&](int shift) { return std::pow(float(rgb >> shift & 255) / 255, 2.2f); };
  return {one(16), one(8), one(0)};
}

void read(const std::string& text, std::map<int, CueLook>& looks) {
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.find('\n', from), text.size());
    int id = 0, spears = 0;
    unsigned sleeve = 0, inlay = 0, wrap = 0, shaft = 0;
    if (std::sscanf(text.substr(from, to - from).c_str(), "%d,%6x,%6x,%6x,%6x,%d", &id, &sleeve, &inlay,
                    &wrap, &shaft, &spears) == 6)
      looks[id] = {light(sleeve), light(inlay), light(wrap), light(shaft), spears};
    from = to + 1;
  }
}

/// A festival's cue brings its look along: this game may be older than the festival.
void readDownloaded(int id, std::map<int, CueLook>& looks) {
  const auto file = CueFileInfo({"Cue" + std::to_string(id)}).DecompressPath();
  const auto bundle = fileExists(file) ? openBundle(file) : nullptr;
  if (bundle) read(bundle->text("CueLook").value_or(""), looks);
}
}  // namespace

const CueLook& CueLook::of(int id) {
  static auto& looks = *new std::map<int, CueLook>;
  static const CueLook plain;
  if (looks.empty()) read(findText("Datas/CueLook").value_or(""), looks);
  if (id >= 10000 && !looks.contains(id)) readDownloaded(id, looks);
  for (const int known : {id, 0})
    if (const auto at = looks.find(known); at != looks.end()) return at->second;
  return plain;
}
