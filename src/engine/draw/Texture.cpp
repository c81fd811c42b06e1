#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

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

#include "engine/draw/Renderer.h"

std::shared_ptr<Pixels> decodePicture(std::span<const uint8_t> bytes, int largestSide) {
  int width = 0, height = 0, channels = 0;
  const int size = int(bytes.size());
  if (!stbi_info_from_memory(bytes.data(), size, &width, &height, &channels) || width <= 0 || height <= 0 ||
      width > largestSide || height > largestSide)
    return nullptr;
  stbi_set_flip_vertically_on_load_thread(1);
  const std::unique_ptr<uint8_t, void (*)(void*)> rgba(
      stbi_load_from_memory(bytes.data(), size, &width, &height, &channels, 4), stbi_image_free);
  if (!rgba) return nullptr;
  auto pixels = std::make_shared<Pixels>(Pixels{width, height, {}});
  pixels->rgba.assign(rgba.get(), rgba.get() + size_t(width) * size_t(height) * 4);
  return pixels;
}

bool writePng(const Pixels& pixels, const std::string& file) {
  stbi_flip_vertically_on_write(1);
  stbi_write_png_compression_level = 5;
  return stbi_write_png(file.c_str(), pixels.width, pixels.height, 4, pixels.rgba.data(), pixels.width * 4) !=
         0;
}

std::shared_ptr<Texture> Texture::make(const Pixels& pixels, Look look) {
  // Everything is drawn with premultiplied alpha.
  std::vector<uint8_t> rgba = pixels.rgba;
  for (size_t i = 0; i + 3 < rgba.size(); i += 4)
    if (rgba[i + 3] != 255)
      for (size_t c = 0; c < 3; ++c) rgba[i + c] = uint8_t((rgba[i + c] * rgba[i + 3] + 127) / 255);
  return make(pixels.width, pixels.height, Format::RGBA, rgba.data(), look);
}

std::shared_ptr<Texture> Texture::make(int width, int height, Format format, const uint8_t* bytes,
                                       Look look) {
  std::shared_ptr<Texture> texture(new Texture);
  texture->width_ = width;
  texture->height_ = height;
  texture->format_ = format;
  texture->device_ = graphicsDevice();
  texture->mipmaps_ = look.mipmaps;
  if (!renderer()) return texture;
  glGenTextures(1, &texture->id_);
  glBindTexture(GL_TEXTURE_2D, texture->id_);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  if (format == Format::RGBA)
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, bytes);
  else
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width, height, 0, GL_RED, GL_UNSIGNED_BYTE, bytes);
  const GLint smooth = look.smooth ? GL_LINEAR : GL_NEAREST;
  const GLint wrap = look.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, look.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : smooth);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  if (look.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
  return texture;
}

Texture::~Texture() {
  if (id_ && device_ == graphicsDevice()) glDeleteTextures(1, &id_);
}

void Texture::update(int x, int y, int width, int height, const uint8_t* bytes) {
  if (!id_) return;
  glBindTexture(GL_TEXTURE_2D, id_);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, format_ == Format::RGBA ? GL_RGBA : GL_RED,
                  GL_UNSIGNED_BYTE, bytes);
}
