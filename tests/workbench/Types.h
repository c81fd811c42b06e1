#pragma once
#include "core/CoreTypes.h"
#include "engine/scene/Scenes.h"
#include "ui/UiCoreTypes.h"
#include "workbench/WorkbenchTypes.h"

/// Adds all types that the workbench's layouts name, once.
inline void addTypesOnce() {
  if (types().find("PuppetCtr")) return;
  addCoreTypes(types());
  addUiTypes();
  addWorkbenchTypes();
}
