#pragma once
#include "proto/Messages.h"  // the server's messages by name only; sources include the schema itself
