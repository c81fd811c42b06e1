#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

class Program;

/// A way of drawing pictures, with its values by name ("_MainTex", "_Bright"). Own per widget, or shared by
/// name. The shader is assets/shaders/<name>.frag; widgets put theirs behind widget.vert.
class Material {
 public:
  using Value = std::variant<float, Color, Vec4, std::shared_ptr<Texture>>;

  explicit Material(std::string shader) : shader_(std::move(shader)) {}
  void set(std::string_view name, Value value);
  const Value* get(std::string_view name) const;

  /// The one material that all who name it share.
  static std::shared_ptr<Material> shared(std::string_view name, std::string_view shader);
  /// As layouts write it: "sweep" is a new material of that shader, "cardBack:bright" the shared one called
  /// cardBack.
  static std::shared_ptr<Material> named(std::string_view name);

  // ---- for whoever draws
  Program& program() const;
  /// Hands its values to its program, which is in use. "_MainTex" is the painter's business: it takes the
  /// place of the picture that the widget shows.
  void apply() const;

 private:
  struct Entry {
    std::string name;
    Value value;
    mutable int place = -2;  // in the program; -2: not asked yet
  };
  std::string shader_;
  std::vector<Entry> values_;
  mutable std::shared_ptr<Program> program_;
  mutable int device_ = 0;
};
