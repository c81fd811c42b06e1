#pragma once

#include <memory>
#include <string_view>

#include "pool/VuvaDod.h"

namespace pool {

/// Makes the objects behind the C door by the name of their kind.
struct CppWrapper {
  static constexpr std::string_view EightBallVsRule = "EightBallVsRule";

  /// Null for a kind that doesn't exist.
  static void* Internal_CreateNativeObject(std::string_view name) {
    return name == EightBallVsRule ? Internal_CreateEightBallVsRule() : nullptr;
  }
};

/// An 8-ball rule behind the C door, owned.
class EightBallVsRuleWrapper {
 public:
  explicit EightBallVsRuleWrapper(std::string_view kind = CppWrapper::EightBallVsRule)
      : _nativeObject(CppWrapper::Internal_CreateNativeObject(kind)) {}

  /// Throws when there is no such rule.
  int GetBallCount() const;

 private:
  struct Destroy {
    void operator()(void* object) const { Internal_DestroyNativeObject(object); }
  };
  std::unique_ptr<void, Destroy> _nativeObject;
};

}  // namespace pool
