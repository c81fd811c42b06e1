#include "match/MatchTypes.h"

#include "engine/scene/Scenes.h"
#include "match/MatchScript.h"
#include "match/PlaySceneCtr.h"
#include "match/camera/CameraWatchCtr.h"

void addMatchTypes() {
  TYPES(types(), PlaySceneCtr, PoolCtr, PocketPickCtr, CameraSF, CameraWatchCtr, TableView)
  addMatchCommands();
}
