#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The player's data folder, readable by the owner only; $XDG_DATA_HOME/feltmoor unless set.
const std::string& dataFolder();
void setDataFolder(std::string folder);

bool fileExists(const std::string& file);
bool makeFolders(const std::string& folder);
/// Names of the files in one folder, without sub-folders, sorted.
std::vector<std::string> listFiles(const std::string& folder, std::string_view ending);
std::optional<std::string> readFile(const std::string& file);      ///< the bytes as they are
std::optional<std::string> readTextFile(const std::string& file);  ///< without a byte-order mark
/// Writes `file`.new, flushes, and renames it over the old one: after a crash there is one or the other.
/// Whoever can make the file again need not wait for the flush, but may find it empty after a power cut.
bool writeFile(const std::string& file, std::string_view bytes, bool flush = true);
/// The same for what depends on what is there: while `change` reads it, no other game writes. Without an
/// answer it stays as it is.
bool changeFile(const std::string& file, const std::function<std::optional<std::string>()>& change);
bool removeFile(const std::string& file);
/// To an open file, in as many goes as it takes.
bool writeAll(int file, const void* bytes, size_t size);
/// False when the last room of its disk is gone with this file: that is kept for the player's record.
bool hasFreeDiskSpace(const std::string& file);
std::string md5OfFile(const std::string& file);  ///< lower-case hex; "" when it cannot be read
std::string md5Of(std::string_view bytes);
/// A name that came from outside: letters, digits, "_", "-", "."; no separator, not "." or "..".
bool isPlainFileName(std::string_view name);
