#pragma once
#include "engine/scene/Component.h"

/// Opens the dialogs of an operation when it begins, and brings them the server's answers.
class DialogAnswers : public Component {
 public:
  void Create() override;
};
