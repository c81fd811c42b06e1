/*
 * Stores named shader values and hands them to the program when a widget is drawn. The program is
 * loaded on first use, and again when the graphics device changes. Uniform locations are looked up
 * once and kept beside the values.
 */
#include "engine/draw/Material.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <map>

#include "engine/draw/Renderer.h"

void Material::set(std::string_view name, Value value) {
  const auto at =
      std::find_if(values_.begin(), values_.end(), [&](auto& entry) { return entry.name == name; });
  if (at == values_.end())
    values_.push_back({std::string(name), std::move(value)});
  else
    at->value = std::move(value);
}

// The pointer is valid until `set` adds another value, which may move the entries.
const Material::Value* Material::get(std::string_view name) const {
  for (auto& entry : values_)
    if (entry.name == name) return &entry.value;
  return nullptr;
}

std::shared_ptr<Material> Material::shared(std::string_view name, std::string_view shader) {
  static auto& all = *new std::map<std::string, std::shared_ptr<Material>, std::less<>>;
  auto at = all.find(name);
  // When the name already exists, `shader` is ignored and the material keeps its first one.
  if (at == all.end()) at = all.emplace(name, std::make_shared<Material>(std::string(shader))).first;
  return at->second;
}

std::shared_ptr<Material> Material::named(std::string_view name) {
  const auto colon = name.find(':');
  if (colon == name.npos) return std::make_shared<Material>(std::string(name));
  return shared(name.substr(0, colon), name.substr(colon + 1));
}

Program& Material::program() const {
  if (!program_ || device_ != graphicsDevice()) {
    program_ = Program::load("widget", shader_, /*common=*/{});
    device_ = graphicsDevice();
    // Locations belong to one program, so a new program makes the old ones meaningless.
    for (auto& entry : values_) entry.location = kUnknown;
  }
  return *program_;
}

// Call `program` first: it resets the locations after a change of device. A known location is used
// here without checking the device.
void Material::apply() const {
  int unit = 1;  // texture unit 0 has the image of the widget
  for (auto& entry : values_) {
    if (entry.location == kUnknown) entry.location = glGetUniformLocation(program().id(), entry.name.c_str());
    // Skipped before the textures, so an unused one takes no texture unit.
    if (entry.location < 0) continue;
    if (const auto* number = std::get_if<float>(&entry.value)) glUniform1f(entry.location, *number);
    if (const auto* color = std::get_if<Color>(&entry.value))
      glUniform4f(entry.location, color->r, color->g, color->b, color->a);
    if (const auto* vector = std::get_if<Vec4>(&entry.value))
      glUniform4f(entry.location, vector->x, vector->y, vector->z, vector->w);
    // A null texture leaves the uniform variable as it was.
    if (const auto* texture = std::get_if<std::shared_ptr<Texture>>(&entry.value); texture && *texture) {
      glActiveTexture(GLenum(GL_TEXTURE0 + unit));
      glBindTexture(GL_TEXTURE_2D, (*texture)->id());
      // The first texture gets unit 1, the next unit 2.
      glUniform1i(entry.location, unit++);
    }
  }
  // Later texture bindings are meant for unit 0 again.
  glActiveTexture(GL_TEXTURE0);
}
