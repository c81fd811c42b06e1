#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "engine/base/Ref.h"

/// Unpacks a file of the LZMA-alone format in another thread. Replaces `targetFile` only when the whole
/// content is unpacked and has at most `sizeLimit` bytes. Calls `done` on the main thread, with "" or the
/// error.
void unpackLzma(const Alive& owner, std::string packedFile, std::string targetFile, int64_t sizeLimit,
                std::function<void(const std::string& error)> done);
/// Like `unpackLzma`, but only returns when the file is unpacked; for tests. Returns "" or the error.
std::string unpackLzmaNow(const std::string& packedFile, const std::string& targetFile, int64_t sizeLimit);
