#pragma once

/// Makes the component types, dialogs and modules of every folder known. A new feature adds its line here.
void addAllTypes();
