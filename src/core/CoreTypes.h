#pragma once
class Types;

/// The components of this folder, for layouts.
void addCoreTypes(Types& types);
