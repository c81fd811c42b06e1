#pragma once

/// Registers the shop, the stores for real money and the cue boxes: their classes, dialogs, and the
/// screens that a `MenuLink` can open.
void addShopTypes();
