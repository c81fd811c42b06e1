#pragma once
#include <gtest/gtest.h>

#include <string>

#include "data/GameData.h"
#include "data/downloads/BuiltInCopies.h"
#include "engine/io/Files.h"
#include "engine/io/StoredValues.h"

/// A player's device with an empty data folder. `Start` loads the game's data like a new process.
class Device : public testing::Test {
 protected:
  Device() { DiscardLoadedData(); }
  ~Device() override { DiscardLoadedData(); }

  GameData& Start() {
    DiscardLoadedData();
    return GameData::Instance();
  }
  static void DiscardLoadedData() {
    GameData::Restart();
    builtInCopies().DiscardList();
  }
  std::string TableFile(const std::string& name) const {
    return folder + "/Resources/Config/" + name + ".txt";
  }

  const std::string folder = dataFolder();
};
