#pragma once
#include <string>
#include <typeinfo>

/// A class's name without namespaces, as modules, logs and scene objects know it.
std::string SimpleName(const std::type_info& type);

template <class T>
const std::string& ClassName() {
  static const std::string name = SimpleName(typeid(T));
  return name;
}
