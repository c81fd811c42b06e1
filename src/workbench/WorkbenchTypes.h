#pragma once

/// Registers the components that the game itself doesn't use: they are for the layouts in demo/ and for
/// tests.
void addWorkbenchTypes();
