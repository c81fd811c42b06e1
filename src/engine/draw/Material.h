#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

/// A shader with its values by name ("_MainTex", "_Color", "_Alpha"). Own per node, or shared by name.
/// Shaders are assets/shaders/<name>.vert and .frag.
class Material {
 public:
  using Value = std::variant<float, Color, Vec4, std::shared_ptr<Texture>>;

  explicit Material(std::string shader) : shader_(std::move(shader)) {}
  const std::string& shader() const { return shader_; }
  void set(std::string_view name, Value value);
  const Value* get(std::string_view name) const;
  const std::map<std::string, Value, std::less<>>& values() const { return values_; }

  /// The one material that all who name it share.
  static std::shared_ptr<Material> shared(std::string_view name, std::string_view shader);

 private:
  std::string shader_;
  std::map<std::string, Value, std::less<>> values_;
};
