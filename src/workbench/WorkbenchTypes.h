#pragma once

/// Registers the components that the game itself doesn't use: they are for demos and tests.
void addWorkbenchTypes();
