#pragma once

/// Registers the offers, the piggy bank, the VIP pages and the prize wheel: their classes, dialogs and
/// modules.
void addOfferTypes();
