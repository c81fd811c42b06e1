#include "workbench/WorkbenchTypes.h"

#include "engine/scene/Scenes.h"
#include "workbench/puppet/PuppetCtr.h"

void addWorkbenchTypes() { TYPES(types(), RagdollSmothToAnimation, RagdollController, PuppetCtr) }
