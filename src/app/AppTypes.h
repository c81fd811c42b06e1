#pragma once

/// Registers the component types, dialogs and modules of all folders. A new feature adds its line here.
void addAllTypes();
