#pragma once

/// Registers the component types, dialogs and doors of this folder.
void addShopTypes();
