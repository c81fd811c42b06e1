// tableart TABLES OUT: draws the cues, cue pieces and flags of the data tables, as SVG files for artpack.
//
//   OUT/cues/Cue<id>            the whole cue, as in the shop
//   OUT/cues/S_Cue<id>          a small image of the cue, diagonal in a square
//   OUT/cues/Fragment<id>       a piece in the colours of its cue
//   OUT/cues/fragment<b>_icon<k>  the four quarters of a cue of box b
//   OUT/flags/Flag_<code>       countries and regions
//   OUT/PromotCueAtlas_10000_10010/  images of the festivals' cues, which the game downloads
//   OUT/Cue<id>/CueLook.txt     colours and patterns of such a cue, for the 3D table
//
// TABLES is the folder with the readable sources (*.table).
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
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

struct Point {
  double x, y;
};

/// The pattern on a part of a cue: shapes in a cell of 1 x 1 that repeats. x points toward the tip, y runs
/// around the cue. The shader cue.frag draws the same patterns at the 3D table.
struct Ornament {
  std::vector<std::vector<Point>> shapes;
  bool staggered = false;  ///< every second row is shifted by half a cell
};

const Ornament& ornament(const std::string& name) {
  static const std::map<std::string, Ornament> known = [] {
    constexpr auto drop = [](double at) { return .32 * std::sin(M_PI * std::pow(at, .6)); };
    std::vector<Point> dot, leaf, wave;
    for (int i = 0; i < 16; ++i) dot.push_back({.3 * std::cos(i * M_PI / 8), .3 * std::sin(i * M_PI / 8)});
    for (int i = 0; i <= 8; ++i) leaf.push_back({i / 8.0 - .5, drop(i / 8.0)});
    for (int i = 7; i > 0; --i) leaf.push_back({i / 8.0 - .5, -drop(i / 8.0)});
    for (int i = 0; i <= 8; ++i) wave.push_back({i / 8.0 - .5, .22 * std::sin(i * M_PI / 4) - .13});
    for (int i = 8; i >= 0; --i) wave.push_back({i / 8.0 - .5, .22 * std::sin(i * M_PI / 4) + .13});
    return std::map<std::string, Ornament>{
        {"plain", {}},
        {"diamonds", {{{{-.46, 0}, {0, -.4}, {.46, 0}, {0, .4}}}, true}},
        {"dots", {{dot}, true}},
        {"rings", {{{{-.15, -.5}, {.15, -.5}, {.15, .5}, {-.15, .5}}}}},
        {"checks", {{{{-.5, -.5}, {0, -.5}, {0, 0}, {-.5, 0}}, {{0, 0}, {.5, 0}, {.5, .5}, {0, .5}}}}},
        {"chevrons", {{{{0, -.5}, {.5, 0}, {0, .5}, {-.35, .5}, {.15, 0}, {-.35, -.5}}}}},
        {"spiral", {{{{.25, -.5}, {.75, -.5}, {-.25, .5}, {-.75, .5}}}}},
        {"net",
         {{{{-.6, -.5}, {-.4, -.5}, {.6, .5}, {.4, .5}}, {{-.6, .5}, {-.4, .5}, {.6, -.5}, {.4, -.5}}}}},
        {"stars",
         {{{{.5, 0}, {.13, .13}, {0, .46}, {-.13, .13}, {-.5, 0}, {-.13, -.13}, {0, -.46}, {.13, -.13}}},
          true}},
        {"waves", {{wave}}},
        {"leaves", {{leaf}, true}},
        {"teeth", {{{{-.5, -.5}, {.5, 0}, {-.5, .5}}}}}};
  }();
  const auto found = known.find(name);
  if (found == known.end()) throw std::runtime_error("no ornament is called " + name);
  return found->second;
}

/// Returns half the cue's thickness at distance `x` from the end of its butt.
double halfThickness(double x) { return 7.5 - 4.65 * x / 428; }

/// Draws the part of the cue between two distances from the end of its butt, in a single colour.
std::string cuePart(double from, double to, const std::string& colour) {
  return fmt::format("<path d=\"M{0} {1:.2f}L{2} {3:.2f}V{4:.2f}L{0} {5:.2f}Z\" fill=\"#{6}\"/>", from,
                     -halfThickness(from), to, -halfThickness(to), halfThickness(to), halfThickness(from),
                     colour);
}

/// Returns the path of a shape on the round cue, seen from the side. The shape's x runs along the cue, its y
/// around the cue: in turns, 0 in front.
std::string shapeOnCue(const std::vector<Point>& shape, double from, double to) {
  constexpr int kSteps = 3;
  std::string path;
  for (size_t i = 0; i < shape.size(); ++i)
    for (int k = 0; k < kSteps; ++k) {
      const Point a = shape[i], b = shape[(i + 1) % shape.size()];
      const double x = std::clamp(a.x + (b.x - a.x) * k / kSteps, from, to);
      const double turn = std::clamp(a.y + (b.y - a.y) * k / kSteps, -.25, .25);
      path += fmt::format("{}{:.1f} {:.1f}", path.empty() ? "M" : "L", x,
                          halfThickness(x) * std::sin(turn * 2 * M_PI));
    }
  return path + "Z";
}

/// Fills a part of the cue with `rows` rows of ornaments.
std::string ornaments(const std::string& name, double from, double to, int rows, const std::string& colour) {
  constexpr int kCellsAround = 4;
  const Ornament& cell = ornament(name);
  const double length = (to - from) / rows;
  std::string path;
  for (int row = -1; row <= rows; ++row)  // slanted shapes reach into the next row
    for (int side = -1; side <= 2; ++side)
      for (auto shape : cell.shapes) {
        const double turn = side - (cell.staggered && row % 2 ? .5 : 0);
        for (Point& at : shape) at = {from + (row + .5 + at.x) * length, (turn + at.y) / kCellsAround};
        const auto isSeen = [&](const Point& at) { return at.x > from && at.x < to && std::abs(at.y) < .25; };
        if (std::any_of(shape.begin(), shape.end(), isSeen)) path += shapeOnCue(shape, from, to);
      }
  return path.empty() ? "" : fmt::format("<path d=\"{}\" fill=\"#{}\"/>", path, colour);
}

/// Draws inlaid spears, whose points are toward the tip.
std::string spears(int count, double from, double to, double width, const std::string& colour) {
  std::string path;
  for (int i = -count / 2; i <= count / 2; ++i)
    path += shapeOnCue(
        {{from, (i - width / 2) / count}, {to, double(i) / count}, {from, (i + width / 2) / count}}, from,
        to);
  return fmt::format("<path d=\"{}\" fill=\"#{}\"/>", path, colour);
}

/// Draws a metal ring around the cue. On the best cues, it has gems.
std::string collar(double from, double to, const Row& look) {
  const auto &metal = look.at("m_Metal"), &stone = look.at("m_Accent");
  if (look.at("m_Jewels") == "0") return cuePart(from, to, metal);
  from -= 2.2, to += 2.2;
  std::string svg = cuePart(from, to, "1a1020") + cuePart(from + .8, to - .8, metal);
  const double x = (from + to) / 2, r = (to - from) * .36;
  for (const double side : {-.87, .87})
    svg += fmt::format("<ellipse cx=\"{:.1f}\" cy=\"{:.1f}\" rx=\"{:.1f}\" ry=\"1.2\" fill=\"#{}\"/>", x,
                       halfThickness(x) * side, r, stone);
  return svg + fmt::format(
                   "<circle cx=\"{0:.1f}\" r=\"{1:.1f}\" fill=\"#1a1020\"/><circle cx=\"{0:.1f}\" "
                   "r=\"{2:.1f}\" fill=\"#{3}\"/><ellipse cx=\"{0:.1f}\" cy=\"1.9\" rx=\"2.1\" ry=\"1.1\" "
                   "fill=\"#fff\" fill-opacity=\".4\"/><circle cx=\"{4:.1f}\" cy=\"-1.5\" r=\"1.2\" "
                   "fill=\"#fff\"/>",
                   x, r + .9, r, stone, x - 1.2);
}

/// Draws a cue along x, from 0 to 428, with the tip at the right: the same drawing as art/kit/cue.svg, with
/// other colours. `isButt`: draws only the butt with its screw, from 0 to 222, for small images. They are
/// compressed in length, so the butt has fewer ornaments.
std::string cue(const Row& look, bool isButt = false) {
  const auto &sleeve = look.at("m_Sleeve"), &inlay = look.at("m_Inlay"), &wrap = look.at("m_Wrap"),
             &accent = look.at("m_Accent"), &metal = look.at("m_Metal");
  const int count = std::stoi(look.at("m_Spears"));
  const auto rows = [&](int usual) { return isButt ? usual / 2 : usual; };
  const double end = isButt ? 210 : 428;
  std::string svg =
      fmt::format("<path d=\"M0 -8.7L{0} -{1:.2f}V{1:.2f}L0 8.7Q-3 0 0 -8.7Z\" fill=\"#0a0716\"/>", end,
                  halfThickness(end) + 1.1);
  svg += cuePart(0, 4.5, "26202a") + cuePart(4.5, 12.8, metal) + cuePart(12.8, 55.6, sleeve) +
         cuePart(62.1, 124.1, wrap) + cuePart(130.5, 201.2, sleeve);
  svg += ornaments(look.at("m_Butt"), 14, 54.4, rows(4), inlay);
  svg += ornaments(look.at("m_Grip"), 62.1, 124.1, rows(6), accent);
  svg += ornaments(look.at("m_Fore"), 131.5, 200.2, rows(7), count ? accent : inlay);
  if (count) {
    svg += spears(count, 130.5, 197, 1, "fff8e6") + spears(count, 130.5, 192, .86, inlay);
    if (count >= 4) svg += spears(count, 130.5, 168, .5, accent);
  }
  svg += collar(55.6, 62.1, look) + collar(124.1, 130.5, look) + collar(201.2, 207.6, look);
  if (isButt) {
    svg +=
        "<path d=\"M209 -3.2H222V3.2H209Z\" fill=\"#0a0716\"/><path d=\"M209 -2.1H220V2.1H209Z\" "
        "fill=\"#f2c256\"/>";
  } else {
    svg += cuePart(207.6 + (look.at("m_Jewels") == "0" ? 0 : 2.2), 413, look.at("m_Shaft"));
    // Behind its tip, the cue has the colours of its butt, over a longer part on better cues.
    const double nose = 411 - 3.2 * count;
    svg += cuePart(nose, 418, sleeve) + ornaments(look.at("m_Butt"), nose, 418, 1 + count / 2, inlay) +
           cuePart(nose - 2.4, nose, metal) + cuePart(418, 420.4, metal) + cuePart(420.4, 426.4, "fffdf4") +
           cuePart(426.4, 428, "2f7fe0");
  }
  return svg +
         fmt::format(
             "<path d=\"M2 -3.38L{0} -{1:.2f}\" stroke=\"#fff\" stroke-opacity=\".5\" stroke-width=\"2.4\" "
             "stroke-linecap=\"round\"/><path d=\"M2 4.65L{0} {2:.2f}\" stroke=\"#000\" "
             "stroke-opacity=\".28\" stroke-width=\"4.5\"/>",
             end - 2, .45 * halfThickness(end - 2), .62 * halfThickness(end - 2));
}

constexpr auto kPiece = "M6 12H14.5A5 5 0 1 1 23.5 12H32V20A5 5 0 1 1 32 29V36H6V28A4.5 4.5 0 1 0 6 20Z";

/// Draws a jigsaw piece of 40 x 40 with `drawing` on it.
std::string piece(const std::string& light, const std::string& dark, const std::string& drawing) {
  return fmt::format(
      "<linearGradient id=\"f\" gradientUnits=\"userSpaceOnUse\" x1=\"0\" y1=\"5\" x2=\"0\" y2=\"36\"><stop "
      "offset=\"0\" "
      "stop-color=\"#{1}\"/><stop offset=\"1\" stop-color=\"#{2}\"/></linearGradient><clipPath "
      "id=\"c\"><path d=\"{0}\"/></clipPath>"
      "<path d=\"{0}\" fill=\"#0b1030\" stroke=\"#0b1030\" stroke-width=\"4\" stroke-linejoin=\"round\"/>"
      "<path d=\"{0}\" fill=\"url(#f)\"/><g clip-path=\"url(#c)\">{3}</g>"
      "<path d=\"M7.5 13.5H14\" stroke=\"#fff\" stroke-opacity=\".7\" stroke-width=\"1.6\" "
      "stroke-linecap=\"round\"/>",
      kPiece, light, dark, drawing);
}

/// Draws a quarter of a cue on its piece of a jigsaw puzzle. The piece is 127 wide and begins at x = 2; its
/// knob reaches into the next piece.
std::string quarterOf(const Row& look, int box, int quarter) {
  constexpr const char* kColours[][4] = {{"b9f58c", "4fc04a", "237a30", "0c3d14"},
                                         {"9adcff", "3d97ee", "1a58b4", "0a2658"},
                                         {"fff0a0", "ffbe2e", "d47a0a", "5a2a00"}};
  const auto& [light, middle, dark, edge] = kColours[box];
  const std::string shape = fmt::format("M0 0H127{}V66H0{}Z", quarter < 3 ? "V24A12 12 0 1 1 127 42" : "",
                                        quarter > 0 ? "V42A12 12 0 1 0 0 24" : "");
  return fmt::format(
      "<linearGradient id=\"f\" gradientUnits=\"userSpaceOnUse\" x1=\"0\" y1=\"0\" x2=\"0\" y2=\"66\"><stop "
      "offset=\"0\" stop-color=\"#{1}\"/><stop offset=\".3\" stop-color=\"#{2}\"/><stop offset=\"1\" "
      "stop-color=\"#{3}\"/></linearGradient><clipPath id=\"c\"><path d=\"{0}\"/></clipPath>"
      "<g transform=\"translate(2 2)\"><path d=\"{0}\" fill=\"url(#f)\" stroke=\"#{4}\" stroke-width=\"2.4\" "
      "stroke-linejoin=\"round\"/><g clip-path=\"url(#c)\"><g transform=\"translate({5} 33) scale(1.12 "
      "1.7)\">{6}</g><path d=\"{0}\" fill=\"none\" stroke=\"#fff\" stroke-opacity=\".5\" "
      "stroke-width=\"3.4\" "
      "transform=\"translate(0 1.4)\"/><path d=\"{0}\" fill=\"none\" stroke=\"#{4}\" "
      "stroke-width=\"2.2\"/></g></g>",
      shape, light, middle, dark, edge, 14 - 127 * quarter, cue(look));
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
      std::ofstream(folder + "/Cue" + id + "/CueLook.txt") << fmt::format(
          "{},{},{},{},{},{},{},{},{},{},{},{}\n", id, look.at("m_Sleeve"), look.at("m_Inlay"),
          look.at("m_Wrap"), look.at("m_Shaft"), look.at("m_Spears"), look.at("m_Accent"), look.at("m_Metal"),
          look.at("m_Fore"), look.at("m_Grip"), look.at("m_Butt"), look.at("m_Jewels"));
    }
    write(out + "/Cue" + id + ".svg", 440, 20, "<g transform=\"translate(6 10)\">" + cue(look) + "</g>");
    write(out + "/S_Cue" + id + ".svg", 44, 44,
          "<!-- scale 3 --><g transform=\"translate(3.5 40.5) rotate(-45) scale(.245 .62)\">" +
              cue(look, true) + "</g>");
  }
  const std::string out = folder + "/cues";
  const char* colours[][2] = {{"9df06a", "2b9a3a"}, {"7fd0ff", "2470d8"}, {"ffe98a", "e07a08"}};
  for (const auto& fragment : readTable(tables + "/CueFragment.table")) {
    const auto& look = looks.at(fragment.at("m_CueId"));
    const int box = std::stoi(fragment.at("m_Id")) / 4;
    write(out + "/Fragment" + fragment.at("m_Id") + ".svg", 40, 40,
          piece(colours[box][0], colours[box][1],
                "<g transform=\"translate(5 39) rotate(-45) scale(.2 .85)\">" + cue(look, true) + "</g>"));
  }
  for (int box = 0; box < 3; ++box)
    for (int quarter = 0; quarter < 4; ++quarter)
      write(out + fmt::format("/fragment{}_icon{}.svg", box, quarter), 155, 70,
            "<!-- scale 1.5 -->" + quarterOf(looks.at(std::to_string(36 + 4 * box)), box, quarter));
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

int main(int count, char** arguments) try {
  if (count != 3) return std::cerr << "tableart TABLES OUT\n", 2;
  const std::string out = arguments[2];
  for (const char* atlas : {"/cues", "/flags", "/PromotCueAtlas_10000_10010"}) {
    std::filesystem::remove_all(out + atlas);
    std::filesystem::create_directories(out + atlas);
  }
  drawCues(arguments[1], out);
  drawFlags(arguments[1], out + "/flags");
} catch (const std::exception& error) {
  std::cerr << "tableart: " << error.what() << "\n";
  return 1;
}
