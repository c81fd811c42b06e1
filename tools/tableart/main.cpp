// tableart TABLES OUT: draws what the tables name by rule instead of one by one, as SVG files for the art
// packer.
//
//   OUT/cues/Cue<id>            the whole cue, as in the shop
//   OUT/cues/S_Cue<id>          a small one, across a square
//   OUT/cues/Fragment<id>       a piece in the colours of its cue
//   OUT/cues/fragment<b>_icon<k>  the four parts of a cue of box b
//   OUT/flags/Flag_<code>       countries and regions
//   OUT/PromotCueAtlas_10000_10010/  pictures of the festivals' cues, which the game downloads
//   OUT/Cue<id>/CueLook.txt     and what such a cue looks like at the table
//
// TABLES is the folder with the readable sources (*.table).
#include <fmt/format.h>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <string>
#include <vector>

namespace {

using Row = std::map<std::string, std::string>;

std::vector<std::string> cells(const std::string& line) {
  std::vector<std::string> found;
  for (size_t from = 0; from <= line.size();) {
    const size_t to = std::min(line.find('|', from), line.size());
    const size_t first = std::min(line.find_first_not_of(' ', from), to);
    const size_t last = to == first ? first : line.find_last_not_of(' ', to - 1) + 1;
    found.push_back(line.substr(first, last - first));
    from = to + 1;
  }
  return found;
}

std::vector<Row> readTable(const std::string& file) {
  std::ifstream in(file);
  if (!in) throw std::runtime_error("cannot read " + file);
  std::vector<Row> rows;
  std::vector<std::string> names;
  for (std::string line; std::getline(in, line);) {
    if (line.empty() || line[0] == '#') continue;
    const auto row = cells(line);
    if (names.empty()) {
      names = row;
      continue;
    }
    for (size_t i = 0; i < names.size() && i < row.size(); ++i) {
      if (i == 0) rows.emplace_back();
      rows.back()[names[i]] = row[i];
    }
  }
  return rows;
}

void write(const std::string& file, int width, int height, const std::string& content) {
  const std::string text = fmt::format(
      "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"{0}\" height=\"{1}\" viewBox=\"0 0 {0} "
      "{1}\">\n{2}\n</svg>\n",
      width, height, content);
  if (!(std::ofstream(file) << text)) throw std::runtime_error("cannot write " + file);
}

/// Half the cue's thickness at a distance from the butt.
double half(double x) { return 7.5 - 4.65 * x / 428; }

std::string part(double from, double to, const std::string& colour) {
  return fmt::format("<path d=\"M{0} {1:.2f}L{2} {3:.2f}V{4:.2f}L{0} {5:.2f}Z\" fill=\"#{6}\"/>", from,
                     -half(from), to, -half(to), half(to), half(from), colour);
}

/// A cue lying along x from 0 to 428, its tip at the right; the drawing of the kit with other colours.
std::string cue(const Row& look) {
  const auto &sleeve = look.at("m_Sleeve"), &inlay = look.at("m_Inlay"), &wrap = look.at("m_Wrap");
  const int spears = std::stoi(look.at("m_Spears"));
  std::string svg = "<path d=\"M0 -8.7L428 -3.95V3.95L0 8.7Q-3 0 0 -8.7Z\" fill=\"#0a0716\"/>";
  svg += part(0, 12.8, "f6efe0") + part(12.8, 55.6, sleeve) + part(55.6, 62.1, inlay) +
         part(62.1, 124.1, wrap) + part(124.1, 130.5, inlay) + part(130.5, 201.2, sleeve);
  // Dear cues have more spears, and diamonds in the butt.
  const auto spear = [&](double from, double length, double base, double tip, const std::string& colour) {
    svg += fmt::format("<path d=\"M{0} {1:.2f}L{2} {3:.2f}L{0} {4:.2f}Z\" fill=\"#{5}\"/>", from, base,
                       from + length, (base + tip) / 2, tip, colour);
  };
  if (spears >= 2) {
    spear(132.7, 60, 5.45, 0, inlay);
    spear(132.7, 60, 0, -5.45, inlay);
  }
  if (spears >= 4) {
    spear(132.7, 36, 4.6, 0.9, wrap);
    spear(132.7, 36, -0.9, -4.6, wrap);
  }
  if (spears >= 6) {
    spear(132.7, 20, 3.7, 1.7, "fff8e6");
    spear(132.7, 20, -1.7, -3.7, "fff8e6");
  }
  for (int i = 0; i < spears / 2; ++i)
    svg += fmt::format("<path d=\"M{0} -4.2L{1} 0 {0} 4.2 {2} 0Z\" fill=\"#{3}\"/>",
                       34.2 + (i - (spears / 2 - 1) / 2.0) * 12.5,
                       34.2 + (i - (spears / 2 - 1) / 2.0) * 12.5 + 4.6,
                       34.2 + (i - (spears / 2 - 1) / 2.0) * 12.5 - 4.6, inlay);
  svg += part(201.2, 207.6, "f6efe0") + part(207.6, 413, look.at("m_Shaft")) + part(413, 422.9, "fffdf4") +
         part(422.9, 428, "2f7fe0");
  svg +=
      "<path d=\"M2 -3.38L426 -1.28\" stroke=\"#fff\" stroke-opacity=\".5\" stroke-width=\"2.4\" "
      "stroke-linecap=\"round\"/>"
      "<path d=\"M2 4.65L426 1.77\" stroke=\"#000\" stroke-opacity=\".28\" stroke-width=\"4.5\"/>";
  return svg;
}

constexpr auto kPiece = "M6 12H14.5A5 5 0 1 1 23.5 12H32V20A5 5 0 1 1 32 29V36H6V28A4.5 4.5 0 1 0 6 20Z";

/// A jigsaw piece of 40 x 40 with something on it.
std::string piece(const std::string& light, const std::string& dark, const std::string& on) {
  return fmt::format(
      "<linearGradient id=\"f\" gradientUnits=\"userSpaceOnUse\" x1=\"0\" y1=\"5\" x2=\"0\" y2=\"36\"><stop "
      "offset=\"0\" "
      "stop-color=\"#{1}\"/><stop offset=\"1\" stop-color=\"#{2}\"/></linearGradient><clipPath "
      "id=\"c\"><path d=\"{0}\"/></clipPath>"
      "<path d=\"{0}\" fill=\"#0b1030\" stroke=\"#0b1030\" stroke-width=\"4\" stroke-linejoin=\"round\"/>"
      "<path d=\"{0}\" fill=\"url(#f)\"/><g clip-path=\"url(#c)\">{3}</g>"
      "<path d=\"M7.5 13.5H14\" stroke=\"#fff\" stroke-opacity=\".7\" stroke-width=\"1.6\" "
      "stroke-linecap=\"round\"/>",
      kPiece, light, dark, on);
}

void drawCues(const std::string& tables, const std::string& folder) {
  std::map<std::string, Row> looks;
  for (const auto& look : readTable(tables + "/CueLook.table")) {
    const auto& id = look.at("m_Id");
    looks[id] = look;
    const bool isDownloaded = std::stoi(id) >= 10000;
    const std::string out = folder + (isDownloaded ? "/PromotCueAtlas_10000_10010" : "/cues");
    if (isDownloaded) {
      std::filesystem::create_directories(folder + "/Cue" + id);
      std::ofstream(folder + "/Cue" + id + "/CueLook.txt")
          << fmt::format("{},{},{},{},{},{}\n", id, look.at("m_Sleeve"), look.at("m_Inlay"), look.at("m_Wrap"),
                         look.at("m_Shaft"), look.at("m_Spears"));
    }
    write(out + "/Cue" + id + ".svg", 440, 20, "<g transform=\"translate(6 10)\">" + cue(look) + "</g>");
    // Butt first, so that the colours show; the shaft runs out of the picture.
    write(out + "/S_Cue" + id + ".svg", 44, 44,
          "<g transform=\"translate(3.5 40.5) rotate(-45) scale(.245 .62)\">" + cue(look) + "</g>");
  }
  const std::string out = folder + "/cues";
  const char* colours[][2] = {{"9df06a", "2b9a3a"}, {"7fd0ff", "2470d8"}, {"ffe98a", "e07a08"}};
  for (const auto& fragment : readTable(tables + "/CueFragment.table")) {
    const auto& look = looks.at(fragment.at("m_CueId"));
    const int box = std::stoi(fragment.at("m_Id")) / 4;
    write(out + "/Fragment" + fragment.at("m_Id") + ".svg", 40, 40,
          piece(colours[box][0], colours[box][1],
                "<g transform=\"translate(5 39) rotate(-45) scale(.2 .85)\">" + cue(look) + "</g>"));
  }
  for (int box = 0; box < 3; ++box) {
    const auto& look = looks.at(std::to_string(36 + 4 * box));
    for (int k = 0; k < 4; ++k)  // butt, wrap, sleeve, tip
      write(out + fmt::format("/fragment{}_icon{}.svg", box, k), 40, 40,
            piece(colours[box][0], colours[box][1],
                  fmt::format("<g transform=\"translate({:.1f} 24.5) scale(.75 1.1)\">",
                              4 - .75 * (k == 3 ? 392 : 52.0 * k + 6)) +
                      cue(look) + "</g>"));
  }
}

void drawFlags(const std::string& tables, const std::string& out) {
  for (const auto& country : readTable(tables + "/Country.table")) {
    const auto& name = country.at("m_IconName");
    const std::string code = name.substr(name.size() - 2);
    const std::string emoji =
        name == "Flag_Other" ? "1f30d"
                             : fmt::format("{:x}-{:x}", 0x1f1e6 + code[0] - 'A', 0x1f1e6 + code[1] - 'A');
    write(out + "/" + name + ".svg", 32, 32,
          "<image href=\"emoji:" + emoji + "\" width=\"32\" height=\"32\"/>");
  }
}

}  // namespace

int main(int count, char** words) try {
  if (count != 3) return std::cerr << "tableart TABLES OUT\n", 2;
  const std::string out = words[2];
  for (const char* atlas : {"/cues", "/flags", "/PromotCueAtlas_10000_10010"}) {
    std::filesystem::remove_all(out + atlas);
    std::filesystem::create_directories(out + atlas);
  }
  drawCues(words[1], out);
  drawFlags(words[1], out + "/flags");
} catch (const std::exception& error) {
  std::cerr << "tableart: " << error.what() << "\n";
  return 1;
}
