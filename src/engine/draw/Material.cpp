#include "engine/draw/Material.h"

void Material::set(std::string_view name, Value value) {
  const auto at = values_.find(name);
  if (at == values_.end())
    values_.emplace(name, std::move(value));
  else
    at->second = std::move(value);
}

const Material::Value* Material::get(std::string_view name) const {
  const auto at = values_.find(name);
  return at == values_.end() ? nullptr : &at->second;
}

std::shared_ptr<Material> Material::shared(std::string_view name, std::string_view shader) {
  static auto& all = *new std::map<std::string, std::shared_ptr<Material>, std::less<>>;
  auto at = all.find(name);
  if (at == all.end()) at = all.emplace(name, std::make_shared<Material>(std::string(shader))).first;
  return at->second;
}
