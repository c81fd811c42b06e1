#include "engine/base/Ref.h"

#include <string>
#include <string_view>

void throwEmptyReference(const char* function) {
  // "static void Ref<T>::empty() [with T = Sprite]", or without the "with"
  const std::string_view text = function;
  const size_t start = text.find("T = ") + 4;
  throw EmptyReference("empty reference to a " + std::string(text.substr(start, text.rfind(']') - start)));
}
