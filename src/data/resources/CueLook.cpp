/*
 * Finds the colours and ornaments of a cue by its id. The built-in table is parsed at the first
 * request into a map that all calls share. An id from the downloadable range that the map lacks is
 * then looked up in the cue's own package, which has the same text format. If that brings nothing,
 * the substitute cue's look is returned, and finally the defaults of the struct.
 */
#include "data/resources/CueLook.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>
#include <string_view>

#include "core/values/Var.h"
#include "data/downloads/AssetFileInfo.h"
#include "data/resources/ObjResourceMgr.h"
#include "engine/scene/Resources.h"

namespace {
/// Converts an sRGB colour to linear values.
Vec3 toLinear(unsigned rgb) {
  // For 0xFF8000, shift 16 gives 255 and thus 1.0, shift 8 gives 128 and thus about 0.22.
  const auto channel = [&](int shift) { return std::pow(float(rgb >> shift & 255) / 255, 2.2f); };
  return {channel(16), channel(8), channel(0)};
}

/// Returns the ornament's number in cue.frag; 0 if this version doesn't know it.
int ornamentNumber(std::string_view name) {
  constexpr std::string_view kNames[] = {"plain",  "diamonds", "dots",  "rings", "checks", "chevrons",
                                         "spiral", "net",      "stars", "waves", "leaves", "teeth"};
  const auto at = std::ranges::find(kNames, name);
  return at == std::end(kNames) ? 0 : int(at - kNames);
}

void readLooks(const std::string& text, std::map<int, CueLook>& looks) {
  for (size_t from = 0; from < text.size();) {
    // Without a line feed at the end, `find` returns npos; the minimum then ends the last line at
    // the end of the text.
    const size_t to = std::min(text.find('\n', from), text.size());
    int id = 0, spears = 0, jewels = 0;
    unsigned sleeve = 0, inlay = 0, wrap = 0, shaft = 0, accent = 0, metal = 0;
    char fore[16] = "", grip[16] = "", butt[16] = "";
    // sscanf stops at the first cell that doesn't match, so `cells` tells how many leading values
    // are valid. The width 15 leaves room for the terminating zero in the arrays of 16.
    const int cells = std::sscanf(text.substr(from, to - from).c_str(),
                                  "%d,%6x,%6x,%6x,%6x,%d,%6x,%6x,%15[a-z],%15[a-z],%15[a-z],%d", &id, &sleeve,
                                  &inlay, &wrap, &shaft, &spears, &accent, &metal, fore, grip, butt, &jewels);
    if (cells >= 6) {  // the packages of older festivals have only these six cells
      CueLook& look = looks[id];
      // Resets the whole look first: if an id occurs twice, the later row wins, and nothing
      // remains of the earlier one.
      look = {toLinear(sleeve), toLinear(inlay), toLinear(wrap), toLinear(shaft)};
      look.spears = spears;
      if (cells >= 8) {
        look.accent = toLinear(accent);
        look.metal = toLinear(metal);
      }
      // Cells that weren't read are still empty texts, which give ornament 0.
      look.fore = ornamentNumber(fore);
      look.grip = ornamentNumber(grip);
      look.butt = ornamentNumber(butt);
      look.jewels = jewels > 0;
    }
    from = to + 1;
  }
}

/// The package of a festival's cue contains its look, because the festival may be newer than the game.
void readDownloaded(int id, std::map<int, CueLook>& looks) {
  if (const auto bundle = CueFileInfo({"Cue" + std::to_string(id)}).Open())
    readLooks(bundle->text("CueLook").value_or(""), looks);
}
}  // namespace

const CueLook& CueLook::of(int id) {
  // Never destroyed, and a std::map doesn't move its entries when others are added, so the
  // returned references stay valid.
  static auto& looks = *new std::map<int, CueLook>;
  static const CueLook plain;
  if (looks.empty()) readLooks(findText("Datas/CueLook").value_or(""), looks);
  if (id >= ObjResourceMgr::kFirstDownloadedCue && !looks.contains(id)) readDownloaded(id, looks);
  for (const int candidate : {id, Var::INSTEAD_CUE_ID})
    if (const auto at = looks.find(candidate); at != looks.end()) return at->second;
  return plain;
}
