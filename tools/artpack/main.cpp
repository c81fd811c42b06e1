// artpack FOLDER OUT.json CACHE EMOJI.ttf: renders the SVG files of a folder and packs them into one atlas.
//
// Writes OUT.json and OUT.png (further pages: OUT.1.png ...) in the format that engine/draw/Atlas.h reads.
// The pages have premultiplied alpha. An image is rendered with two pixels per design unit, or with the scale
// in its comment ("scale 1.5"). <image href="emoji:1f381"> inserts a glyph of the font EMOJI.ttf: its code
// points in hex, joined by "-". The folder CACHE stores the rendered images, so that only changed files are
// rendered again.
#include <cairo.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <fmt/format.h>
#include <hb-ft.h>
#include <librsvg/rsvg.h>
#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <mutex>
#include <nlohmann/json.hpp>
#include <regex>
#include <sstream>
#include <thread>

/// Compresses the data of a PNG file by zlib, which makes the file a quarter smaller than stb's own
/// compression. stb frees the result.
static unsigned char* compressWithZlib(unsigned char* data, int size, int* newSize, int quality) {
  // compressBound gives the largest size that the result can have, so the buffer cannot be too
  // small. compress2 reads compressedSize as the capacity and overwrites it with the real size.
  uLongf compressedSize = compressBound(uLong(size));
  auto* out = static_cast<unsigned char*>(std::malloc(compressedSize));
  // stb takes a null result as a failed write, which main then reports. The buffer comes from
  // malloc because stb releases it with free.
  if (!out || compress2(out, &compressedSize, data, uLong(size), quality) != Z_OK) {
    std::free(out);
    return nullptr;
  }
  *newSize = int(compressedSize);
  return out;
}
// The macro must be defined before stb_image_write.h is included, because the implementation
// compiled there chooses its compressor by it.
#define STBIW_ZLIB_COMPRESS compressWithZlib
#define STB_RECT_PACK_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image_write.h>
#include <stb/stb_rect_pack.h>
#pragma GCC diagnostic pop

namespace fs = std::filesystem;

namespace {

constexpr int kVersion = 3;  // increase it when the rendering changes, so that old cache files are ignored
// Texture filtering at the rim of an image then mixes in the image's own edge colour instead of a
// neighbour's.
constexpr int kGutter = 4;   // pixels around each image, filled with the colours of its edge
// The usual limit for a page. A single image that is larger with its gutter still gets a page wide
// or high enough for it.
constexpr int kPageSide = 2048;

/// An image of the atlas.
struct Art {
  // The name is the file name without folder and extension, and becomes the key in the JSON. The
  // source is the whole SVG text.
  std::string name, file, source;
  float width = 0, height = 0, scale = 2;  // design units; pixels per design unit
  std::vector<float> border, margin;       // as in AtlasSprite
  // The part of the image that is not transparent, with a border of one pixel. In pixels; premultiplied RGBA,
  // top row first.
  int left = 0, top = 0, w = 0, h = 0;
  std::vector<uint8_t> rgba;
  int page = 0, x = 0, y = 0;
  // Written by the worker that handles this image, and read by main after the workers have been
  // joined. Empty means success.
  std::string error;
};

std::string readFile(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  std::stringstream text;
  text << in.rdbuf();
  return text.str();
}

std::string base64(const std::vector<uint8_t>& bytes) {
  static const char* digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string out;
  // Three bytes become four digits of six bits, and missing bytes become "=". The single byte 0x4D
  // gives 0x4D0000, whose upper digits are 19 and 16, so the result is "TQ==".
  for (size_t i = 0; i < bytes.size(); i += 3) {
    uint32_t threeBytes = uint32_t(bytes[i]) << 16;
    if (i + 1 < bytes.size()) threeBytes |= uint32_t(bytes[i + 1]) << 8;
    if (i + 2 < bytes.size()) threeBytes |= bytes[i + 2];
    for (int d = 0; d < 4; ++d)
      out += i + size_t(d) > bytes.size() ? '=' : digits[threeBytes >> (18 - 6 * d) & 63];
  }
  return out;
}

/// Renders glyphs of the emoji font as PNG.
class EmojiFont {
 public:
  explicit EmojiFont(const std::string& file) {
    // The FreeType calls return 0 on success, so the chain stops at the first failure.
    // FT_Select_Size picks the first of the font's fixed bitmap sizes, and fails for a font that
    // has none.
    if (FT_Init_FreeType(&library_) || FT_New_Face(library_, file.c_str(), 0, &face_) ||
        FT_Select_Size(face_, 0))
      throw std::runtime_error("no emoji font " + file);
    // Comes after the size is selected, because HarfBuzz takes its scale from the face's current
    // size.
    font_ = hb_ft_font_create(face_, nullptr);
  }

  std::string pngOf(const std::string& codePoints) {
    // The workers share one face, and FT_Load_Glyph overwrites its single glyph slot. The lock
    // must therefore last until the pixels have been copied out.
    std::lock_guard lock(mutex_);
    hb_buffer_t* buffer = hb_buffer_create();
    std::stringstream parts(codePoints);
    // Splits a sequence such as "1f468-200d-1f4bb" into three code points. Shaping can join them
    // into one glyph if the font has a ligature for them.
    for (std::string part; std::getline(parts, part, '-');)
      hb_buffer_add(buffer, hb_codepoint_t(std::stoul(part, nullptr, 16)), 0);
    // hb_buffer_add does not set the content type, but guessing the segment properties and shaping
    // both require Unicode content.
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(font_, buffer, nullptr, 0);
    unsigned count = 0;
    const auto* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    // After shaping, the field codepoint holds a glyph index, and 0 stands for a missing glyph. It
    // is copied here because the array belongs to the buffer, which is destroyed next.
    const unsigned glyph = count ? glyphs[0].codepoint : 0;
    hb_buffer_destroy(buffer);
    // The pixel mode is checked last, since the slot holds this glyph only after FT_Load_Glyph has
    // succeeded. Sequences that do not merge into one glyph are refused.
    if (count != 1 || glyph == 0 || FT_Load_Glyph(face_, glyph, FT_LOAD_COLOR) ||
        face_->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA)
      throw std::runtime_error("emoji " + codePoints + " is not one glyph of the font");
    const FT_Bitmap& picture = face_->glyph->bitmap;
    std::vector<uint8_t> rgba(size_t(picture.width) * picture.rows * 4);
    for (unsigned y = 0; y < picture.rows; ++y)
      for (unsigned x = 0; x < picture.width; ++x) {
        const uint8_t* from = picture.buffer + int(y) * picture.pitch + x * 4;
        uint8_t* to = &rgba[(size_t(y) * picture.width + x) * 4];
        const int a = from[3];
        // FreeType's BGRA is premultiplied, while PNG stores straight alpha, so the colour is
        // divided by alpha: 64 at alpha 128 becomes 127. The index 2 - c turns BGR into RGB. A
        // fully transparent pixel becomes black, which avoids a division by zero.
        for (int c = 0; c < 3; ++c) to[c] = a ? uint8_t(std::min(255, from[2 - c] * 255 / a)) : 0;
        to[3] = uint8_t(a);
      }
    std::vector<uint8_t> png;
    stbi_write_png_to_func(
        [](void* out, void* data, int size) {
          auto* bytes = static_cast<uint8_t*>(data);
          static_cast<std::vector<uint8_t>*>(out)->insert(static_cast<std::vector<uint8_t>*>(out)->end(),
                                                          bytes, bytes + size);
        },
        &png, int(picture.width), int(picture.rows), 4, rgba.data(), int(picture.width) * 4);
    return "data:image/png;base64," + base64(png);
  }

 private:
  FT_Library library_ = nullptr;
  FT_Face face_ = nullptr;
  hb_font_t* font_ = nullptr;
  std::mutex mutex_;
};

/// Returns the numbers after a word in a comment, such as "slice 4 4 4 4".
std::vector<float> numbersAfter(const std::string& text, const char* word, size_t maxCount) {
  std::vector<float> numbers;
  std::smatch found;
  // The character before the word must not be a small letter, so "scale" is not found inside a
  // longer word such as "autoscale". The numbers have no sign and are separated by single spaces.
  if (!std::regex_search(text, found, std::regex(std::string("[^a-z] ?") + word + " ((?:[0-9.]+ ?)+)")))
    return numbers;
  std::stringstream values(found[1].str());
  for (float value; numbers.size() < maxCount && values >> value;) numbers.push_back(value);
  return numbers;
}

void readComment(Art& art) {
  // Reads the first comment of the SVG. Without one, the image keeps scale 2 and has neither
  // border nor margin.
  const auto from = art.source.find("<!--"), to = art.source.find("-->");
  if (from == std::string::npos || to == std::string::npos) return;
  const std::string comment = art.source.substr(from, to - from);
  art.border = numbersAfter(comment, "slice", 4);
  // A border needs four numbers; with fewer it is dropped as a whole.
  if (art.border.size() != 4) art.border.clear();
  art.margin = numbersAfter(comment, "margin", 4);
  // A single number holds for the four sides: "margin 8" becomes 8 8 8 8. Four zeros mean the same
  // as no margin, so they are cleared and stay out of the JSON.
  if (art.margin.size() == 1) art.margin.resize(4, art.margin[0]);
  if (art.margin.size() != 4 || art.margin == std::vector<float>(4)) art.margin.clear();
  if (const auto scale = numbersAfter(comment, "scale", 1); !scale.empty()) art.scale = scale[0];
}

// Puts the emoji into the SVG text, lets librsvg draw it on a cairo surface, and keeps the part
// that is not transparent. It needs the scale from readComment, and reports failure by an
// exception.
void render(Art& art, EmojiFont& emoji) {
  std::string svg;
  static const std::regex reference("\"emoji:([0-9a-fA-F-]+)\"");
  auto at = art.source.cbegin();
  // Copies the text between the references and puts a data URL in place of each. The match
  // includes the quotes, so they are added again. The text after the last match follows below the
  // loop.
  for (std::smatch found; std::regex_search(at, art.source.cend(), found, reference); at = found[0].second) {
    svg.append(at, found[0].first);
    svg += '"' + emoji.pngOf(found[1].str()) + '"';
  }
  svg.append(at, art.source.cend());

  GError* error = nullptr;
  // The stream reads the string's memory without copying it, so svg must stay unchanged until the
  // handle has been loaded.
  GInputStream* stream = g_memory_input_stream_new_from_data(svg.data(), gssize(svg.size()), nullptr);
  // The flag lifts the XML parser's size limits, which a long data URL of an embedded glyph could
  // exceed.
  RsvgHandle* handle =
      rsvg_handle_new_from_stream_sync(stream, nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, &error);
  g_object_unref(stream);
  if (!handle) throw std::runtime_error(error->message);
  gdouble width = 0, height = 0;
  if (!rsvg_handle_get_intrinsic_size_in_pixels(handle, &width, &height))
    throw std::runtime_error("width and height are missing");
  art.width = float(width);
  art.height = float(height);
  // Rounds up so that a part of a pixel at the right or bottom is kept: 33 units at scale 1.5 give
  // 49.5, so 50 pixels.
  const int w = int(std::ceil(width * art.scale)), h = int(std::ceil(height * art.scale));
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, w, h);
  cairo_t* cairo = cairo_create(surface);
  // Uses the size before rounding, so that the drawing is not stretched to whole pixels.
  const RsvgRectangle whole{0, 0, width * art.scale, height * art.scale};
  const bool drawn = rsvg_handle_render_document(handle, cairo, &whole, &error);
  cairo_destroy(cairo);
  g_object_unref(handle);
  if (!drawn) throw std::runtime_error(error->message);
  // cairo requires a flush before its pixels are read directly.
  cairo_surface_flush(surface);
  const uint8_t* data = cairo_image_surface_get_data(surface);
  const int stride = cairo_image_surface_get_stride(surface);

  // Starts with an inverted box that the first visible pixel sets right. x1 and y1 lie one past
  // the last visible pixel. Byte 3 is alpha, because on a little-endian machine ARGB32 lies in
  // memory as B, G, R, A.
  int x0 = w, y0 = h, x1 = 0, y1 = 0;
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x)
      if (data[y * stride + x * 4 + 3])
        x0 = std::min(x0, x), x1 = std::max(x1, x + 1), y0 = std::min(y0, y), y1 = std::max(y1, y + 1);
  // A fully transparent image leaves the box inverted. It is replaced by one pixel, so that the
  // atlas still gets an entry with a size above zero.
  if (x1 <= x0) x0 = y0 = 0, x1 = y1 = 1;  // an empty image
  // Adds the border of one pixel, but stays inside the surface. Visible columns 10 to 19 give x0 =
  // 9 and x1 = 21.
  x0 = std::max(0, x0 - 1), y0 = std::max(0, y0 - 1), x1 = std::min(w, x1 + 1), y1 = std::min(h, y1 + 1);
  art.left = x0;
  art.top = y0;
  art.w = x1 - x0;
  art.h = y1 - y0;
  art.rgba.resize(size_t(art.w) * size_t(art.h) * 4);
  for (int y = 0; y < art.h; ++y)
    for (int x = 0; x < art.w; ++x) {
      const uint8_t* from = data + (y + y0) * stride + (x + x0) * 4;
      uint8_t* to = &art.rgba[(size_t(y) * size_t(art.w) + size_t(x)) * 4];
      // Swaps blue and red and leaves the colours premultiplied, as the atlas pages need them.
      to[0] = from[2], to[1] = from[1], to[2] = from[0], to[3] = from[3];
    }
  cairo_surface_destroy(surface);
}

// ---- cache: the rendered images; a file's name is the hash of its SVG source

struct CacheHead {
  // Written to the cache as raw bytes. After a change to these fields kVersion must rise, or old
  // files would be read with the wrong layout.
  float width, height;
  int left, top, w, h;
};
fs::path cacheFile(const fs::path& cache, const Art& art) {
  uint64_t hash = 14695981039346656037ull;
  // The scale is hashed apart from the source, so a new default scale in Art also leads to new
  // file names.
  for (const char c : fmt::format("{}|{}|", kVersion, art.scale) + art.source)
    hash = (hash ^ uint8_t(c)) * 1099511628211ull;
  return cache / fmt::format("{:016x}", hash);
}
// Returns false for a missing or truncated file, and the caller then renders the image, which sets
// these fields anew. Border, margin and scale are not stored, because readComment has already set
// them from the source.
bool readFromCache(const fs::path& file, Art& art) {
  std::ifstream in(file, std::ios::binary);
  CacheHead head{};
  if (!in.read(reinterpret_cast<char*>(&head), sizeof head)) return false;
  art.width = head.width, art.height = head.height, art.left = head.left, art.top = head.top, art.w = head.w,
  art.h = head.h;
  art.rgba.resize(size_t(art.w) * size_t(art.h) * 4);
  return bool(in.read(reinterpret_cast<char*>(art.rgba.data()), std::streamsize(art.rgba.size())));
}
void writeToCache(const fs::path& file, const Art& art) {
  // Writes under another name and then renames, so that an interrupted run leaves no half-written
  // file under the final name. The thread's id keeps two workers apart when two SVG files have the
  // same content and so the same hash.
  const fs::path temporaryFile =
      file.string() + fmt::format(".{}", std::hash<std::thread::id>()(std::this_thread::get_id()));
  {
    std::ofstream out(temporaryFile, std::ios::binary);
    const CacheHead head{art.width, art.height, art.left, art.top, art.w, art.h};
    out.write(reinterpret_cast<const char*>(&head), sizeof head);
    out.write(reinterpret_cast<const char*>(art.rgba.data()), std::streamsize(art.rgba.size()));
  }
  // Must follow the block above, whose end closes the stream and writes out its buffer.
  fs::rename(temporaryFile, file);
}

// ---- packing

struct Page {
  int width = 0, height = 0;
};

/// Sets the page and position of each image, and returns the pages.
std::vector<Page> pack(std::vector<Art>& arts) {
  std::vector<Page> pages;
  std::vector<Art*> remaining;
  for (auto& art : arts) remaining.push_back(&art);
  while (!remaining.empty()) {
    int64_t area = 0;
    int widest = 0, highest = 0;
    for (auto* art : remaining) {
      // Images are packed with the gutter on both sides: 100 × 50 pixels take up 108 × 58.
      area += int64_t(art->w + 2 * kGutter) * (art->h + 2 * kGutter);
      widest = std::max(widest, art->w + 2 * kGutter);
      highest = std::max(highest, art->h + 2 * kGutter);
    }
    // Finds the smallest page for all remaining images. If the largest page is too small, packs what fits.
    for (int side = 128;; side *= 2) {
      // Tries sides of 128, 256 and so on up to 2048, but at least the widest and highest image.
      // With a widest image of 300 pixels, the first try is already 300 wide. On the last try at
      // least one image therefore fits, so the outer loop comes to an end.
      const int width = std::max(widest, std::min(side, kPageSide)),
                height = std::max(highest, std::min(side, kPageSide));
      // Skips sizes whose area is too small in any case, without running the packer.
      if (side < kPageSide && int64_t(width) * height < area) continue;
      // With one node per pixel of width, stb can pack without rounding the widths up.
      std::vector<stbrp_node> nodes(static_cast<size_t>(width));
      std::vector<stbrp_rect> rects;
      // The id is the index into remaining, by which the result finds its image again.
      for (size_t i = 0; i < remaining.size(); ++i)
        rects.push_back({int(i), remaining[i]->w + 2 * kGutter, remaining[i]->h + 2 * kGutter, 0, 0, 0});
      stbrp_context context;
      stbrp_init_target(&context, width, height, nodes.data(), width);
      const bool areAllPacked = stbrp_pack_rects(&context, rects.data(), int(rects.size()));
      if (!areAllPacked && side < kPageSide) continue;
      std::vector<Art*> forNextPage;
      Page page{width, 0};
      for (const auto& rect : rects) {
        Art* art = remaining[size_t(rect.id)];
        if (!rect.was_packed) {
          forNextPage.push_back(art);
          continue;
        }
        // The page is added after this loop, so the current count is its index. The position
        // stored is that of the image itself, inside its gutter.
        art->page = int(pages.size());
        art->x = rect.x + kGutter;
        art->y = rect.y + kGutter;
        // Cuts the page off below its lowest image, while the width stays as it was tried.
        page.height = std::max(page.height, rect.y + rect.h);
      }
      pages.push_back(page);
      remaining = std::move(forNextPage);
      break;
    }
  }
  return pages;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 5) {
    std::cerr << "artpack FOLDER OUT.json CACHE EMOJI.ttf\n";
    return 2;
  }
  const fs::path folder = argv[1], out = argv[2], cache = argv[3];
  try {
    fs::create_directories(cache);
    fs::create_directories(out.parent_path());
    std::vector<Art> arts;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
      if (entry.path().extension() == ".svg") {
        Art art;
        art.name = entry.path().stem().string();
        art.file = entry.path().string();
        arts.push_back(std::move(art));
      }
    // Makes the result independent of the order in which the file system lists the files, and puts
    // equal names side by side for the check below. Folders are not part of the name, so
    // a/coin.svg and b/coin.svg collide.
    std::sort(arts.begin(), arts.end(), [](auto& a, auto& b) { return a.name < b.name; });

    EmojiFont emoji(argv[4]);
    std::atomic<size_t> next = 0;
    std::vector<std::thread> workers;
    // hardware_concurrency may return 0 when the number is unknown, hence at least one worker.
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
      workers.emplace_back([&] {
        // The atomic counter gives each index to one worker, so the images themselves need no
        // lock.
        for (size_t at; (at = next++) < arts.size();) {
          Art& art = arts[at];
          // An exception that left the thread's function would end the program, so it is kept as
          // text in the image.
          try {
            art.source = readFile(art.file);
            readComment(art);
            const auto file = cacheFile(cache, art);
            if (!readFromCache(file, art)) {
              render(art, emoji);
              writeToCache(file, art);
            }
          } catch (const std::exception& e) {
            art.error = e.what();
          }
        }
      });
    for (auto& worker : workers) worker.join();
    bool good = true;
    for (size_t i = 0; i < arts.size(); ++i) {
      // Reports the problems of the whole folder before giving up, so that they can be corrected
      // in one go. No atlas is written then.
      if (!arts[i].error.empty()) std::cerr << arts[i].file << ": " << arts[i].error << "\n", good = false;
      if (i && arts[i].name == arts[i - 1].name)
        std::cerr << arts[i].file << ": the name is taken\n", good = false;
    }
    if (!good) return 1;

    const auto pages = pack(arts);
    nlohmann::json json;
    for (size_t p = 0; p < pages.size(); ++p) {
      const auto [width, height] = pages[p];
      std::vector<uint8_t> rgba(size_t(width) * size_t(height) * 4);
      for (const auto& art : arts) {
        if (art.page != int(p)) continue;
        for (int y = -kGutter; y < art.h + kGutter; ++y)
          for (int x = -kGutter; x < art.w + kGutter; ++x) {
            // Clamping repeats the nearest edge pixel in the gutter. In an image 10 pixels wide, x
            // from -4 to -1 reads column 0, and x from 10 to 13 reads column 9.
            const int fromX = std::clamp(x, 0, art.w - 1), fromY = std::clamp(y, 0, art.h - 1);
            std::memcpy(&rgba[(size_t(art.y + y) * size_t(width) + size_t(art.x + x)) * 4],
                        &art.rgba[(size_t(fromY) * size_t(art.w) + size_t(fromX)) * 4], 4);
          }
      }
      // The first page has no number: kit.json goes with kit.png, kit.1.png and so on.
      const std::string name = out.stem().string() + (p ? fmt::format(".{}", p) : "") + ".png";
      stbi_write_png_compression_level = 6;
      if (!stbi_write_png((out.parent_path() / name).c_str(), width, height, 4, rgba.data(), width * 4))
        throw std::runtime_error("cannot write " + name);
      json["pages"].push_back(name);
    }
    // Created in advance, so that an empty folder also gives a valid file with both keys.
    json["sprites"] = nlohmann::json::object();
    if (pages.empty()) json["pages"] = nlohmann::json::array();
    for (const auto& art : arts) {
      auto& sprite = json["sprites"][art.name];
      // The size is in design units, while "at" and "trim" are in pixels. The reader needs the
      // scale to relate them.
      sprite = {{"page", art.page},
                {"size", {art.width, art.height}},
                {"at", {art.x, art.y, art.w, art.h}},
                {"trim", {art.left, art.top}},
                {"scale", art.scale}};
      if (!art.border.empty()) sprite["border"] = art.border;
      if (!art.margin.empty()) sprite["margin"] = art.margin;
    }
    std::ofstream(out) << json.dump(1) << "\n";
    std::cout << folder.filename().string() << ": " << arts.size() << " images on " << pages.size()
              << " page(s)\n";
  } catch (const std::exception& e) {
    std::cerr << "artpack: " << e.what() << "\n";
    return 1;
  }
}
