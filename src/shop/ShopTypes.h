#pragma once

/// Registers the shop, the stores for real money and the cue boxes: their classes, dialogs and menu links.
void addShopTypes();
