/*
 * Makes a type's name readable and cuts off its namespaces; if demangling fails, it works on the
 * raw name.
 */
#include "engine/base/ClassName.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

std::string className(const std::type_info& type) {
  int status = 0;
  const std::unique_ptr<char, decltype(&std::free)> full(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
  std::string name = status == 0 ? full.get() : type.name();
  const size_t templateArguments = name.find('<');  // they may contain namespaces of their own
  // Searches backward from the `<`: `a::Box<b::Item>` becomes `Box<b::Item>`.
  const size_t colon = name.rfind("::", templateArguments);
  return colon == std::string::npos ? name : name.substr(colon + 2);
}
