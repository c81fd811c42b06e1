#pragma once

/// Tells the engine the component types of this folder.
void addMatchTypes();
