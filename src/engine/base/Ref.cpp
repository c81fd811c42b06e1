/*
 * Throws the exception for an empty reference, naming the wanted class.
 */
#include "engine/base/Ref.h"

#include "engine/base/ClassName.h"

void throwEmptyReference(const std::type_info& wanted) {
  throw EmptyReference("empty reference to a " + className(wanted));
}
