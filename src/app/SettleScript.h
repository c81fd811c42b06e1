#pragma once
#include "engine/play/Script.h"

/// The script command `settle`, for a game that anything may have happened to. `order` is the command `server`.
Script::Command settleWith(Script::Command order);
