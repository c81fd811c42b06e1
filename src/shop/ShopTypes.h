#pragma once

/// Registers the component types, dialogs and menu links of this folder.
void addShopTypes();
