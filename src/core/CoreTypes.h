#pragma once
class Types;

/// Registers the component types of this folder.
void addCoreTypes(Types& types);
