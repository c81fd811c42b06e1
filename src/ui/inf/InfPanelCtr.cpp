/*
 * Passes a tip on to the widget that queues it, in one fixed colour.
 */
#include "ui/inf/InfPanelCtr.h"

#include "engine/scene/Scenes.h"

InfPanelCtr* InfPanelCtr::Instance() { return scenes().first<InfPanelCtr>(); }

void InfPanelCtr::ShowGameTip(std::string_view tip) {
  constexpr Color kWarmWhite{1, 0.973f, 0.902f, 1};
  gameTip->AddTip(tip, kWarmWhite);
}
