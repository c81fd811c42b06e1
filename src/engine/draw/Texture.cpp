/*
 * Turns PNG and JPEG bytes into OpenGL textures, and raw pixels back into PNG files. Ready pixels
 * are uploaded at once. An asynchronous load reads only the header on the calling thread, and a
 * worker decodes the rest. The result then waits in `pending_` until `uploadNext` finds it ready
 * or `id()` asks for it; both end in `finishLoading`, so the OpenGL calls stay out of the worker.
 * Without a renderer nothing is uploaded and `id_` stays 0.
 */
#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include <chrono>
#include <future>
#include <utility>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STB_IMAGE_WRITE_IMPLEMENTATION
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#pragma GCC diagnostic ignored "-Wsign-compare"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"

namespace {
std::span<const uint8_t> bytesOf(const std::string& file) {
  return {reinterpret_cast<const uint8_t*>(file.data()), file.size()};
}

/// Returns the size of an image, without its pixels: 0 × 0 when it is no PNG or JPEG, or has a side with more
/// than `maxSide` pixels.
Pixels sizeOf(std::span<const uint8_t> bytes, int maxSide) {
  Pixels size;
  int channels = 0;
  if (!stbi_info_from_memory(bytes.data(), int(bytes.size()), &size.width, &size.height, &channels) ||
      size.width <= 0 || size.height <= 0 || size.width > maxSide || size.height > maxSide)
    return {};
  return size;
}

/// Returns the textures of `loadAsync` that aren't on the graphics device yet.
std::vector<std::weak_ptr<const Texture>>& pendingTextures() {
  // Allocated once and never freed, so no destructor runs for the list at program exit.
  static auto& list = *new std::vector<std::weak_ptr<const Texture>>;
  return list;
}
}  // namespace

std::shared_ptr<Pixels> decodeImage(std::span<const uint8_t> bytes, int maxSide) {
  // The header is checked first, so an image with too large a side is rejected before memory for
  // its pixels is needed.
  auto [width, height, noPixels] = sizeOf(bytes, maxSide);
  if (!width) return nullptr;
  int channelsInFile = 0;
  // OpenGL expects the bottom row first, but image files start at the top. This variant of the
  // setting holds for the current thread only, so decoding in several threads doesn't share it.
  stbi_set_flip_vertically_on_load_thread(1);
  const std::unique_ptr<uint8_t, void (*)(void*)> rgba(
      stbi_load_from_memory(bytes.data(), int(bytes.size()), &width, &height, &channelsInFile,
                            /*desired_channels=*/4),
      stbi_image_free);
  if (!rgba) return nullptr;
  auto pixels = std::make_shared<Pixels>(Pixels{width, height, {}});
  pixels->rgba.assign(rgba.get(), rgba.get() + size_t(width) * size_t(height) * 4);
  return pixels;
}

bool writePng(const Pixels& pixels, const std::string& file) {
  // Rows in `Pixels` start at the bottom, so they are flipped back for the file.
  stbi_flip_vertically_on_write(1);
  stbi_write_png_compression_level = 5;
  return stbi_write_png(file.c_str(), pixels.width, pixels.height, 4, pixels.rgba.data(), pixels.width * 4) !=
         0;
}

std::shared_ptr<Texture> Texture::make(const Pixels& pixels, Options options) {
  // Everything is drawn with premultiplied alpha.
  std::vector<uint8_t> rgba = pixels.rgba;
  // Adding 127 before the division rounds to the nearest value: colour 200 with alpha 128 gives
  // (25600 + 127) / 255 = 100. Opaque pixels would not change, so they are skipped.
  for (size_t i = 0; i + 3 < rgba.size(); i += 4)
    if (rgba[i + 3] != 255)
      for (size_t c = 0; c < 3; ++c) rgba[i + c] = uint8_t((rgba[i + c] * rgba[i + 3] + 127) / 255);
  return make(pixels.width, pixels.height, Format::RGBA, rgba.data(), options);
}

// Destroying a future from `std::async` waits for its thread, so a texture that is dropped while
// it loads blocks until decoding ends.
struct Texture::PendingPixels {
  std::future<std::shared_ptr<Pixels>> pixels;
};

Texture::Texture(int width, int height, Format format, Options options)
    : width_(width), height_(height), format_(format), options_(options) {}

std::shared_ptr<Texture> Texture::make(int width, int height, Format format, const uint8_t* bytes,
                                       Options options) {
  std::shared_ptr<Texture> texture(new Texture(width, height, format, options));
  if (renderer()) texture->upload(bytes);
  return texture;
}

std::shared_ptr<Texture> Texture::loadAsync(std::string file, int maxSide, Options options) {
  const Pixels size = sizeOf(bytesOf(file), maxSide);
  if (!size.width) return nullptr;
  std::shared_ptr<Texture> texture(new Texture(size.width, size.height, Format::RGBA, options));
  if (renderer()) {
    texture->pending_ = std::make_unique<PendingPixels>(
        PendingPixels{std::async(std::launch::async, [file = std::move(file), maxSide] {
          return decodeImage(bytesOf(file), maxSide);
        })});
    // The list holds weak pointers, so a waiting upload doesn't keep an unused texture alive.
    pendingTextures().push_back(texture);
  }
  return texture;
}

void Texture::uploadNext() {
  auto& textures = pendingTextures();
  // This also removes textures that `id()` has finished already. The loop below relies on it: each
  // remaining entry can be locked and has `pending_`.
  std::erase_if(textures, [](auto& texture) { return texture.expired() || !texture.lock()->pending_; });
  for (auto& weakTexture : textures) {
    const auto texture = weakTexture.lock();
    const auto status = texture->pending_->pixels.wait_for(std::chrono::seconds(0));
    // At most one texture is finished per call. One that is ready can overtake an earlier one that
    // is still decoding.
    if (status == std::future_status::ready) return texture->finishLoading();
  }
}

void Texture::finishLoading() const {
  // `pending_` is cleared first, so a damaged image is reported once and later calls of `id()`
  // return 0 without waiting. `get` blocks while the thread is still decoding.
  const auto pixels = std::exchange(pending_, nullptr)->pixels.get();
  if (!pixels) return logLine(LogLevel::Error, "texture", "an image is damaged");
  if (renderer()) upload(pixels->rgba.data());
}

void Texture::upload(const uint8_t* bytes) const {
  device_ = graphicsDevice();
  glGenTextures(1, &id_);
  glBindTexture(GL_TEXTURE_2D, id_);
  // By default, OpenGL expects rows padded to 4 bytes. A one-channel row of 5 pixels would then be
  // read as 8 bytes.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  if (format_ == Format::RGBA)
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width_, height_, 0, GL_RGBA, GL_UNSIGNED_BYTE, bytes);
  else
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width_, height_, 0, GL_RED, GL_UNSIGNED_BYTE, bytes);
  const GLint smooth = options_.smooth ? GL_LINEAR : GL_NEAREST;
  const GLint wrap = options_.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, options_.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : smooth);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  if (options_.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
}

Texture::~Texture() {
  // An id means something only on the device that created it. On a newer device, the same number
  // could belong to another texture.
  if (id_ && device_ == graphicsDevice()) glDeleteTextures(1, &id_);
}

void Texture::update(int x, int y, int width, int height, const uint8_t* bytes) {
  if (!id_) return;
  glBindTexture(GL_TEXTURE_2D, id_);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, format_ == Format::RGBA ? GL_RGBA : GL_RED,
                  GL_UNSIGNED_BYTE, bytes);
}
