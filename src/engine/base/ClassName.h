#pragma once
#include <string>
#include <typeinfo>

/// Returns the name of a class without its namespaces. Logs show it, and modules are found by it.
std::string className(const std::type_info& type);

template <class T>
const std::string& className() {
  static const std::string name = className(typeid(T));
  return name;
}
