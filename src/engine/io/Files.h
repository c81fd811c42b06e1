#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Returns the folder with the player's data, which only its owner can read: the folder from `setDataFolder`,
/// or $XDG_DATA_HOME/feltmoor.
const std::string& dataFolder();
void setDataFolder(std::string folder);  ///< creates the folder if needed

bool fileExists(const std::string& file);
bool makeFolders(const std::string& folder);
/// Returns the sorted names of the files in a folder that end with `ending`. Doesn't look into subfolders.
std::vector<std::string> listFiles(const std::string& folder, std::string_view ending);
std::optional<std::string> readFile(const std::string& file);      ///< the unchanged bytes
std::optional<std::string> readTextFile(const std::string& file);  ///< without a byte-order mark
/// Writes `file`.new and then renames it, so that after a crash there is either the old or the new file.
/// Without `flush` the call is faster, but the file may be empty after a power cut: only for files that can
/// be created again.
bool writeFile(const std::string& file, std::string_view bytes, bool flush = true);
/// Writes the bytes that `makeContent` returns, in the same way. No other running copy of the game can write
/// the file meanwhile, so `makeContent` can read the file and return it with changes. When it returns
/// nothing, the file stays as it is, and `changeFile` returns false.
bool changeFile(const std::string& file, const std::function<std::optional<std::string>()>& makeContent);
bool removeFile(const std::string& file);
/// Writes all bytes to an open file, with several system calls if needed.
bool writeAll(int fileDescriptor, const void* bytes, size_t size);
/// Returns whether the disk with this file has at least 1 MB left. This space is for the player's data:
/// without it, don't write log files or downloads.
bool hasFreeDiskSpace(const std::string& file);
std::string md5OfFile(const std::string& file);  ///< lower-case hex; "" when the file can't be read
std::string md5Of(std::string_view bytes);
/// Returns whether a name from outside the game is safe as a file name: it contains only letters, digits,
/// "_", "-" and ".", at most 200 of them, and isn't "." or "..".
bool isPlainFileName(std::string_view name);
