/*
 * Runs the registration function of each folder, the core types first, then adds what belongs to
 * this folder: the game manager, a script command and a few components.
 */
#include "app/AppTypes.h"

#include "ads/StartAdverts.h"
#include "app/Game.h"
#include "app/NetScreens.h"
#include "app/PreLoadingCtr.h"
#include "app/ShowAlone.h"
#include "app/StandIns.h"
#include "core/CoreTypes.h"
#include "core/module/GlobalEvent.h"
#include "dialogs/DialogTypes.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "events/EventTypes.h"
#include "match/MatchTypes.h"
#include "menu/MenuTypes.h"
#include "offers/OfferTypes.h"
#include "player/PlayerTypes.h"
#include "shop/ShopTypes.h"
#include "social/SocialTypes.h"
#include "ui/UiCoreTypes.h"
#include "workbench/WorkbenchTypes.h"

void addAllTypes() {
  addCoreTypes(types());
  addAdTypes();
  addUiTypes();
  addDialogTypes();
  addEventTypes();
  addMatchTypes();
  addMenuTypes();
  addOfferTypes();
  addPlayerTypes();
  addShopTypes();
  addSocialTypes();
  addWorkbenchTypes();
  types().add<Game>("GameMgr");  // layouts use the name of the base class
  // Lets a script trigger a logout. `Game` listens to this event: it switches to the guest player,
  // creates its modules again and loads the start scene.
  Script::add("app logout", [](Script::Call&) {
    GlobalEvent::onLogout.Invoke();
    return Script::Result::Done;
  });
  TYPES(types(), VideoCountdown, PreLoadingCtr, LoadOverHelper, NetScreens, SampleDialog)
}
