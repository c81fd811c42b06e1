#pragma once
#include "engine/scene/Component.h"

/// Passes logins, purchases and the server's offers on to the promotion panel.
class OfferAnswers : public Component {
 public:
  void Create() override;
};
