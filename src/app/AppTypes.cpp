#include "app/AppTypes.h"

#include "app/Game.h"
#include "app/NetScreens.h"
#include "app/PreLoadingCtr.h"
#include "core/CoreTypes.h"
#include "dialogs/DialogTypes.h"
#include "engine/scene/Scenes.h"
#include "match/MatchTypes.h"
#include "menu/MenuTypes.h"
#include "ui/UiCoreTypes.h"

void addAllTypes() {
  addCoreTypes(types());
  addUiTypes();
  addDialogTypes();
  addMatchTypes();
  addMenuTypes();
  types().add<Game>("GameMgr");
  TYPES(types(), PreLoadingCtr, LoadOverHelper, NetScreens)
}
