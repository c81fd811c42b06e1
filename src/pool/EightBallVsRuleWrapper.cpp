/*
 * Fetches the ball count through the C interface, but never with a null handle.
 */
#include "pool/EightBallVsRuleWrapper.h"

#include <stdexcept>

namespace pool {

int EightBallVsRuleWrapper::GetBallCount() const {
  if (!_nativeObject) throw std::runtime_error("The native object is null!");
  return Internal_GetBallCount(_nativeObject.get());
}

}  // namespace pool
