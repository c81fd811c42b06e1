#pragma once

/// Registers the component types, dialogs and modules of all folders. Each new folder needs a call in
/// this function.
void addAllTypes();
