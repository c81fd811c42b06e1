#pragma once
#include <string>
#include <typeinfo>

/// A class's name without namespaces, as modules, logs and scene objects know it.
std::string className(const std::type_info& type);

template <class T>
const std::string& className() {
  static const std::string name = className(typeid(T));
  return name;
}
