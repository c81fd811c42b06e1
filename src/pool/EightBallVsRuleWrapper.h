#pragma once

#include <memory>
#include <string_view>

#include "pool/VuvaDod.h"

namespace pool {

/// Creates rules through the C interface (VuvaDod.h), by the name of their class.
struct CppWrapper {
  static constexpr std::string_view EightBallVsRule = "EightBallVsRule";

  /// Returns null for an unknown name.
  static void* Internal_CreateNativeObject(std::string_view name) {
    return name == EightBallVsRule ? Internal_CreateEightBallVsRule() : nullptr;
  }
};

/// Owns an 8-ball rule that was created through the C interface.
class EightBallVsRuleWrapper {
 public:
  explicit EightBallVsRuleWrapper(std::string_view className = CppWrapper::EightBallVsRule)
      : _nativeObject(CppWrapper::Internal_CreateNativeObject(className)) {}

  /// Throws if the constructor got an unknown name.
  int GetBallCount() const;

 private:
  struct Destroy {
    void operator()(void* object) const { Internal_DestroyNativeObject(object); }
  };
  std::unique_ptr<void, Destroy> _nativeObject;
};

}  // namespace pool
