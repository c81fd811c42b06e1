#pragma once

/// Registers the component types and dialogs of this folder.
void addOfferTypes();
