#include "match/MatchTypes.h"

#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayPanelCtr.h"

void addMatchTypes() {}
