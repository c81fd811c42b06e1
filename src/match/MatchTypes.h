#pragma once

/// Registers the component types of this folder.
void addMatchTypes();
