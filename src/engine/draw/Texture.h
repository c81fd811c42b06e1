#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

/// An image in memory: RGBA, bottom row first.
struct Pixels {
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;
};

/// Decodes a PNG or JPEG. Returns null when it is damaged, has another format, or is larger than
/// `largestSide`.
std::shared_ptr<Pixels> decodeImage(std::span<const uint8_t> bytes, int largestSide = 4096);
bool writePng(const Pixels& pixels, const std::string& file);

/// An image on the graphics device. Without a device, the texture has only a size.
class Texture {
 public:
  enum class Format { RGBA, Alpha };
  struct Look {
    bool mipmaps = false, repeat = false, smooth = true;
  };
  static std::shared_ptr<Texture> make(const Pixels& pixels, Look look);
  static std::shared_ptr<Texture> make(const Pixels& pixels) { return make(pixels, Look{}); }
  static std::shared_ptr<Texture> make(int width, int height, Format format, const uint8_t* bytes, Look look);
  /// Decodes a PNG or JPEG with premultiplied alpha in another thread. `file` contains its bytes. The first
  /// frame with the texture waits for the thread if needed. Returns null when the image has another format or
  /// is too large. Any other damage is logged later, and the texture stays empty.
  static std::shared_ptr<Texture> loadAsync(std::string file, int largestSide, Look look);
  /// Called after each frame. Sends the next decoded texture to the device before a frame needs it. Otherwise
  /// a match or page with several new textures would delay its first frame.
  static void uploadNext();
  ~Texture();

  int width() const { return width_; }
  int height() const { return height_; }
  unsigned id() const {
    if (coming_) arrive();
    return id_;
  }
  bool mipmaps() const { return look_.mipmaps; }
  /// Replaces a part of the image.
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
  mutable int device_ = 0;  // the `graphicsDevice` that `id_` belongs to
  mutable std::unique_ptr<Coming> coming_;
};
