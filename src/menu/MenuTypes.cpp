/*
 * Registers the menu's classes in the type registry and adds the menu's script commands, all
 * through a single function.
 */
#include "menu/MenuTypes.h"

#include "engine/scene/Scenes.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "menu/MenuScript.h"
#include "menu/tutorial/TutorialGroupCtr.h"

void addMenuTypes() {
  // `ModesCtr` is missing from this list because the loop below registers it under three other
  // names instead of its own.
  TYPES(types(), MenuSceneCtr, MenuPanelCtr, TopGroupCtr, BottomGroupCtr, MenuMainGroupCtr, MainGroupDragCtr,
        MainGroupBtn, VsGroupDragCtr, VsModeCardBtn, OfflineModesCtr, DuelPlayer, MatchReveal,
        VSMatchGroupCtr, VsFriendMatchGroupCtr, ResultPage, TalkGroupCtr, VSResultGroup1v1Ctr, TourSeatCtr,
        TourPrepareGroupCtr, TourRoleGroupCtr, TourRoomCtr, TourVsMatchGroupCtr, TutorialGroupCtr)
  // Three screens of the same class, which show different match modes.
  for (const char* name : {"EightBall1V1ModesCtr", "EightBallTourModesCtr", "NineBall1v1ModesGtr"})
    types().add<ModesCtr>(name);
  addMenuCommands();
}
