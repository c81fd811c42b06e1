#pragma once

#include "pool/PoolAIBase.h"

namespace pool {

/// The computer opponent for 8-ball and the tutorial.
class PoolAI8Ball : public PoolAIBase {
 public:
  using PoolAIBase::PoolAIBase;
};

}  // namespace pool
