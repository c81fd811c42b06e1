#include "engine/base/ClassName.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

std::string className(const std::type_info& type) {
  int status = 0;
  const std::unique_ptr<char, decltype(&std::free)> full(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
  std::string name = status == 0 ? full.get() : type.name();
  const size_t arguments = name.find('<');  // skip the namespaces inside template arguments
  const size_t colon = name.rfind("::", arguments);
  return colon == std::string::npos ? name : name.substr(colon + 2);
}
