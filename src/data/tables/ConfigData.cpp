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
  for (const bool external : {true, false}) {
    if (external && !rule_.download) continue;
    if (rule_.attempts && attempts_ >= rule_.attempts) return false;
    ++attempts_;
    if (!Attempt(external)) continue;
    if (rule_.countOnlyFailures) attempts_ = 0;
    return true;
  }
  Debuger::LogError(Name, "Cannot Load Data");
  return false;
}

bool ConfigData::Attempt(bool external) {
  const auto builtIn = findText(InternalPath);
  std::optional<std::string> text = builtIn;
  if (external) {
    text = readTextFile(ExternalPath);
    // A copy from an earlier version of the game is replaced by the new text.
    if (!text || (builtIn && builtInCopies().IsOutdated(*text, *builtIn))) return false;
  }
  const char* source = external ? "the copy in the data folder" : "the built-in table";
  if (!text) {
    Debuger::LogWarning(Name, std::string(source) + " is missing");
    return false;
  }
  try {
    Read(TxtReadUtil::Split(*text));
  } catch (const std::exception& error) {
    Debuger::LogWarning(Name, std::string(source) + " does not load: " + error.what());
    return false;
  }
  if (!external && rule_.download) builtInCopies().Add(ExternalPath, *std::move(text));
  return true;
}
