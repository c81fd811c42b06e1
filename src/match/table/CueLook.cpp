/*
 * Parses a text resource into cue colours by id on the first lookup, and answers later lookups
 * from that map.
 */
#include "match/table/CueLook.h"

#include <cmath>
#include <cstdio>
#include <map>
#include <string>

#include "engine/scene/Resources.h"

namespace {
// Converts 0xRRGGBB to linear light: a channel of 128 becomes about 0.22.
Vec3 light(unsigned rgb) {
  const auto one = [&](int shift) { return std::pow(float(rgb >> shift & 255) / 255, 2.2f); };
  return {one(16), one(8), one(0)};
}

std::map<int, CueLook> read() {
  std::map<int, CueLook> looks;
  const std::string text = findText("Datas/CueLook").value_or("");
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.find('\n', from), text.size());
    int id = 0, spears = 0;
    unsigned sleeve = 0, inlay = 0, wrap = 0, shaft = 0;
    // Lines without all six fields are skipped; a repeated id replaces the earlier entry.
    if (std::sscanf(text.substr(from, to - from).c_str(), "%d,%6x,%6x,%6x,%6x,%d", &id, &sleeve, &inlay,
                    &wrap, &shaft, &spears) == 6)
      looks[id] = {light(sleeve), light(inlay), light(wrap), light(shaft), spears};
    from = to + 1;
  }
  return looks;
}
}  // namespace

const CueLook& CueLook::of(int id) {
  // Never freed, so references into the map stay valid until exit.
  static const auto& looks = *new std::map<int, CueLook>(read());
  static const CueLook plain;
  // An unknown id falls back to entry 0, then to `plain`.
  for (const int known : {id, 0})
    if (const auto at = looks.find(known); at != looks.end()) return at->second;
  return plain;
}
