#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

class Program;

/// A shader for widgets, with the values of its parameters, such as "_Bright". A material belongs to a single
/// widget, or is shared by name. The shader is assets/shaders/<name>.frag, together with widget.vert.
class Material {
 public:
  using Value = std::variant<float, Color, Vec4, std::shared_ptr<Texture>>;

  explicit Material(std::string shader) : shader_(std::move(shader)) {}
  void set(std::string_view name, Value value);
  const Value* get(std::string_view name) const;

  /// Returns the shared material with this name. The first call creates it with `shader`.
  static std::shared_ptr<Material> shared(std::string_view name, std::string_view shader);
  /// Returns the material that a layout describes: "sweep" is a new material with the shader "sweep", and
  /// "cardBack:bright" the shared material "cardBack" with the shader "bright".
  static std::shared_ptr<Material> named(std::string_view name);

  // ---- for drawing
  Program& program() const;
  /// Sets the values in the program, which must be in use. The painter handles "_MainTex": it draws this
  /// texture instead of the widget's image.
  void apply() const;

 private:
  static constexpr int kUnknown = -2;  // not requested from the shader program yet
  struct Entry {
    std::string name;
    Value value;
    mutable int location = kUnknown;  // of the uniform variable; -1: the shader doesn't use the value
  };
  std::string shader_;
  std::vector<Entry> values_;
  mutable std::shared_ptr<Program> program_;
  mutable int device_ = 0;  // the `graphicsDevice` that `program_` belongs to
};
