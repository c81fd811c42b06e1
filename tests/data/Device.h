#pragma once
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "data/GameData.h"
#include "data/downloads/BuiltInCopies.h"
#include "engine/io/Files.h"
#include "engine/io/StoredValues.h"

/// A player's device with an empty data folder. `Start` begins as a new process would.
class Device : public testing::Test {
 protected:
  Device() {
    std::string name = std::filesystem::temp_directory_path() / "feltmoor.XXXXXX";
    folder = mkdtemp(name.data());
    setDataFolder(folder);
    Forget();
  }
  ~Device() override {
    Forget();
    std::filesystem::remove_all(folder);
  }

  GameData& Start() {
    Forget();
    return GameData::Instance();
  }
  static void Forget() {
    GameData::Restart();
    builtInCopies().Forget();
  }
  std::string TableFile(const std::string& name) const {
    return folder + "/Resources/Config/" + name + ".txt";
  }

  std::string folder;
};
