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

/// Decodes a PNG or JPEG. Returns null when it is damaged, has another format, or has a side with more than
/// `maxSide` pixels.
std::shared_ptr<Pixels> decodeImage(std::span<const uint8_t> bytes, int maxSide = 4096);
bool writePng(const Pixels& pixels, const std::string& file);

/// An image on the graphics device. Without a device, the texture has only a size.
class Texture {
 public:
  enum class Format { RGBA, Alpha };
  struct Options {
    bool mipmaps = false, repeat = false, smooth = true;
  };
  static std::shared_ptr<Texture> make(const Pixels& pixels, Options options);
  static std::shared_ptr<Texture> make(const Pixels& pixels) { return make(pixels, Options{}); }
  static std::shared_ptr<Texture> make(int width, int height, Format format, const uint8_t* bytes,
                                       Options options);
  /// Decodes a PNG or JPEG in another thread. `file`: its bytes. Its colours must already be premultiplied by
  /// alpha. The first frame with the texture waits for the thread if needed. Returns null when the image has
  /// another format or a side with more than `maxSide` pixels. Any other damage is logged later, and the
  /// texture stays empty.
  static std::shared_ptr<Texture> loadAsync(std::string file, int maxSide, Options options);
  /// Called after each frame. Sends the next decoded texture to the graphics device, before a frame needs it.
  /// Otherwise, several new textures would delay the first frame of a match or page.
  static void uploadNext();
  ~Texture();

  int width() const { return width_; }
  int height() const { return height_; }
  unsigned id() const {
    if (pending_) finishLoading();
    return id_;
  }
  bool mipmaps() const { return options_.mipmaps; }
  /// Replaces a part of the image. `x` and `y` are its lower left corner, in pixels.
  void update(int x, int y, int width, int height, const uint8_t* bytes);

 private:
  struct PendingPixels;
  Texture(int width, int height, Format format, Options options);
  void finishLoading() const;
  void upload(const uint8_t* bytes) const;

  int width_, height_;
  Format format_;
  Options options_;
  mutable unsigned id_ = 0;
  mutable int device_ = 0;  // the `graphicsDevice` that `id_` belongs to
  mutable std::unique_ptr<PendingPixels> pending_;
};
