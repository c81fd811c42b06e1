#pragma once
#include <string>
#include <typeinfo>

/// Returns the name of a class without its namespaces. Logs contain this name, and `ModuleManager` finds
/// modules by it.
std::string className(const std::type_info& type);

template <class T>
const std::string& className() {
  static const std::string name = className(typeid(T));
  return name;
}
