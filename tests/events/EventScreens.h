#pragma once
#include "core/CoreTypes.h"
#include "data/GameData.h"
#include "dialogs/DialogTypes.h"
#include "events/EventTypes.h"
#include "ui/Screens.h"

/// Shows the pages of events and festivals, with the game's built-in data tables.
class EventScreens : public Screens {
 protected:
  EventScreens() {
    GameData::Restart();
    GameData::Load();
    if (!types().find("FullScreenAdaptor")) addCoreTypes(types());
    if (!types().find("DlgQueue")) addDialogTypes();
    if (!types().find("EventView")) addEventTypes();
  }
};
