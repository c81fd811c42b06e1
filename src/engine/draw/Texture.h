#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

/// A picture in memory: RGBA, bottom row first.
struct Pixels {
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;
};

/// PNG or JPEG; empty when it is neither, broken, or larger than the limit on a side.
std::shared_ptr<Pixels> decodePicture(std::span<const uint8_t> bytes, int largestSide = 4096);
bool writePng(const Pixels& pixels, const std::string& file);

/// A picture on the graphics device. Works without one too: then it only keeps its size.
class Texture {
 public:
  enum class Format { RGBA, Alpha };
  struct Look {
    bool mipmaps = false, repeat = false, smooth = true;
  };
  static std::shared_ptr<Texture> make(const Pixels& pixels, Look look);
  static std::shared_ptr<Texture> make(const Pixels& pixels) { return make(pixels, Look{}); }
  static std::shared_ptr<Texture> make(int width, int height, Format format, const uint8_t* bytes, Look look);
  /// A PNG or JPEG with premultiplied alpha, which a thread decodes until it is first drawn. Empty when it is
  /// neither or too large; what else is broken in it shows only then.
  static std::shared_ptr<Texture> loadAsync(std::string file, int largestSide, Look look);
  /// After each frame: one that is decoded goes to the device before it is drawn. Where a match or a page
  /// needs several at once, they hold up its first frame.
  static void sendNext();
  ~Texture();

  int width() const { return width_; }
  int height() const { return height_; }
  unsigned id() const {
    if (coming_) arrive();
    return id_;
  }
  bool mipmaps() const { return look_.mipmaps; }
  /// Replaces a part of the picture.
  void update(int x, int y, int width, int height, const uint8_t* bytes);

 private:
  struct Coming;
  Texture(int width, int height, Format format, Look look);
  void arrive() const;
  void send(const uint8_t* bytes) const;

  int width_, height_;
  Format format_;
  Look look_;
  mutable unsigned id_ = 0;
  mutable int device_ = 0;  // that holds it
  mutable std::unique_ptr<Coming> coming_;
};
