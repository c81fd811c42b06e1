/*
 * Adds the four component classes of the screen folder to the caller's `types` through the `TYPES`
 * macro.
 */
#include "core/CoreTypes.h"

#include "core/screen/FullScreenAdaptor.h"
#include "core/screen/ReAdapterScreen.h"
#include "core/screen/ScreenAdaptor.h"
#include "core/screen/ShowFPS.h"
#include "engine/scene/Scenes.h"

void addCoreTypes(Types& types) { TYPES(types, ScreenAdaptor, FullScreenAdaptor, ReAdapterScreen, ShowFPS) }
