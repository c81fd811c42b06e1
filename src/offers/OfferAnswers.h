#pragma once
#include "engine/scene/Component.h"

/// What server and game tell the offers.
class OfferAnswers : public Component {
 public:
  void Create() override;
};
