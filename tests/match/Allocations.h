#pragma once
#include <cstddef>

/// How often this test program has asked for memory.
extern size_t allocations;
