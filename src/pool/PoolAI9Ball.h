#pragma once

#include "pool/PoolAIBase.h"

namespace pool {

/// The computer opponent for 9-ball. If no pot is possible, it pushes out, or hands the turn back after the
/// player's push-out.
class PoolAI9Ball : public PoolAIBase {
 public:
  using PoolAIBase::PoolAIBase;

 protected:
  void CheckPushOut(const RoundState& state) override;
};

}  // namespace pool
