/*
 * Loads a table by trying its sources in order: first the copy in the data folder, if the rule
 * allows downloads, then the built-in text. Each try splits the text into records and hands them
 * to the virtual `Read`, whose exceptions count as a failed try. The attempt counter lives as long
 * as the object, so the limit spans several calls of `LoadData`.
 */
#include "data/tables/ConfigData.h"

#include "core/log/Debuger.h"
#include "data/downloads/AssetFileInfo.h"
#include "data/downloads/BuiltInCopies.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"

ConfigData::ConfigData(std::string name, Rule rule)
    : Name(std::move(name)),
      InternalPath("Datas/" + Name),
      ExternalPath(ConfigFileInfo{{Name}}.LocalPath()),
      rule_(rule) {}

bool ConfigData::LoadData() {
  for (const bool isExternal : {true, false}) {
    if (isExternal && !rule_.isDownloadable) continue;
    // Checked before each copy: with a limit of 2, a call that fails on both copies makes the next
    // call return false without reading anything.
    if (rule_.maxAttempts && attempts_ >= rule_.maxAttempts) return false;
    ++attempts_;
    if (!TryLoad(isExternal)) continue;
    if (rule_.countsOnlyFailures) attempts_ = 0;
    return true;
  }
  Debuger::LogError(Name, "Cannot load the table");
  return false;
}

bool ConfigData::TryLoad(bool isExternal) {
  const auto builtIn = findText(InternalPath);
  std::optional<std::string> text = builtIn;
  if (isExternal) {
    text = readTextFile(ExternalPath);
    // Ignore a copy from an earlier version of the game. `LoadData` then loads the built-in table, which
    // replaces the copy.
    if (!text || (builtIn && builtInCopies().IsOutdated(*text, *builtIn))) return false;
  }
  const char* source = isExternal ? "the copy in the data folder" : "the built-in table";
  if (!text) {
    Debuger::LogWarning(Name, std::string(source) + " is missing");
    return false;
  }
  try {
    // In `ConfigTable`, parsing finishes before the rows are replaced, so an exception from the
    // parser leaves the old rows in place.
    Read(TxtReadUtil::Split(*text));
  } catch (const std::exception& error) {
    Debuger::LogWarning(Name, std::string(source) + " does not load: " + error.what());
    return false;
  }
  if (!isExternal && rule_.isDownloadable) builtInCopies().Add(ExternalPath, *std::move(text));
  return true;
}
