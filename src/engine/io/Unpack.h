#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "engine/base/Ref.h"

/// Unpacks an LZMA-alone file off the main thread, beside the target, and renames it over. Sizes are limited.
/// `done` comes on the main thread with an empty text or what went wrong.
void unpackLzma(const Alive& owner, std::string packed, std::string target, int64_t sizeLimit,
                std::function<void(const std::string& error)> done);
/// The same at once, for tools and tests.
std::string unpackLzmaNow(const std::string& packed, const std::string& target, int64_t sizeLimit);
