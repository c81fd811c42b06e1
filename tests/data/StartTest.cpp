#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <nlohmann/json.hpp>

#include "Device.h"
#include "core/values/Var.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerBasicInfo.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/ExpData.h"
#include "engine/scene/Resources.h"

namespace {

using GameStart = Device;  // the fixture: a device with an empty data folder

/// Expects what the player needs after every start, even with damaged files.
void ExpectPlayable(GameData& data) {
  EXPECT_EQ(CueData::Datas().size(), Var::CUE_NUM);
  EXPECT_TRUE(data.assetData.IsOwnCue(0));
  EXPECT_TRUE(data.assetData.IsOwnTable(0));
  EXPECT_GT(ExpData::Datas().size(), 0);
}

TEST_F(GameStart, OnlyTheFirstStartGivesTheStarterItems) {
  auto& first = Start();
  ExpectPlayable(first);
  EXPECT_EQ(first.settingData.startGameTimes, 1);
  first.playerData.coin = 4200;
  first.assetData.cues.clear();  // the next start must not add the starter cue again
  first.assetData.AddCue(*CueData::GetCueDataById(7));
  first.assetData.UseDurability(7);
  ASSERT_TRUE(first.Save());

  auto& second = Start();
  EXPECT_EQ(second.playerData.coin, 4200);
  EXPECT_EQ(second.assetData.CueCount(), 1);
  EXPECT_TRUE(second.assetData.IsOwnCue(7));
  EXPECT_EQ(CueData::GetCueDataById(7)->Str_Durability, "299/300");
  EXPECT_EQ(second.settingData.startGameTimes, 2);
}

TEST_F(GameStart, OnlyTheBrokenMembersOfARecordAreLost) {
  auto& data = Start();
  data.playerData.coin = 4200;
  data.Save();
  auto player = storedValues().get("PlayerData");
  constexpr std::string_view kGems = "\"gem\":0";
  player.replace(player.find(kGems), kGems.size(), "\"gem\":\"many\"");
  const std::string cut = "{\"cues\":{\"3\":{\"id\":3";
  storedValues().set("PlayerData", player);
  storedValues().set("AssetData", cut);
  storedValues().flush();

  auto& next = Start();
  EXPECT_EQ(next.playerData.coin, 4200) << "one broken member has reset the others";
  EXPECT_EQ(next.playerData.gem, 0);
  EXPECT_EQ(next.settingData.startGameTimes, 2) << "the settings were not damaged";
  EXPECT_EQ(storedValues().get("PlayerData.broken"), player);
  EXPECT_EQ(storedValues().get("AssetData.broken"), cut);
  ExpectPlayable(next);
}

/// The server can restore a lost record, but never a lost token. Without the token, the player can't log in
/// to the account.
TEST_F(GameStart, ARecordWithoutATokenKeepsTheStoredToken) {
  auto& data = Start();
  data.GuestPlayer.Update("77", "secret");
  data.playerData.id = "77";
  data.Save();
  EXPECT_EQ(Start().GetToken(), "secret");
  EXPECT_EQ(GameData::Instance().GetUUID(), "77");
  EXPECT_EQ(GameData::Instance().playerData.token, "secret") << "a link to Facebook stores this token";
}

TEST_F(GameStart, ALinkedAccountStaysWhenThePlayersRecordIsLost) {
  const struct {
    const char *guest, *tokenOfLinked;
    std::string expectedId, expectedToken;
  } cases[] = {{"77", "secret", "78", "secret"},          // this guest account was replaced
               {"78", "older", "78", "secret of guest"},  // the player has unlinked the account
               {"77", "1234", "77", "secret of guest"}};  // without a token, no login can succeed
  for (const auto& [guest, tokenOfLinked, expectedId, expectedToken] : cases) {
    auto& data = Start();
    data.GuestPlayer.Update(guest, "secret of guest");
    data.FacebookPlayer.Update("78", tokenOfLinked);
    data.Save();
    // Only this record is missing, as in a file that was cut off.
    auto texts = nlohmann::json::parse(*readFile(folder + "/preferences.json"));
    texts.erase("PlayerData");
    writeFile(folder + "/preferences.json", texts.dump());
    EXPECT_EQ(Start().GetUUID(), expectedId);
    EXPECT_EQ(GameData::Instance().GetToken(), expectedToken);
  }
}

TEST_F(GameStart, TheStartReplacesBrokenAndOldTablesButNoDownloads) {
  Start();
  const auto builtIn = findText("Datas/Exp");
  ASSERT_EQ(readFile(TableFile("Exp")), builtIn) << "the copies tell the server which tables the player has";

  writeFile(TableFile("Exp"), "rubbish");
  ExpectPlayable(Start());
  EXPECT_EQ(readFile(TableFile("Exp")), builtIn);

  // A valid table with one row. The built-in table has 200.
  const std::string download = "downloaded,[sp]\n1,[sp]\nm_Id,m_Value,[sp]\n0,777,[sp]\n";
  writeFile(TableFile("Exp"), download);
  Start();
  EXPECT_EQ(ExpData::Datas().size(), 1);

  // Now the same text counts as a built-in table that an earlier version of the game has copied.
  builtInCopies().Add(TableFile("Exp"), download);
  builtInCopies().Write();
  Start();
  EXPECT_EQ(ExpData::Datas().size(), 200);
  EXPECT_EQ(readFile(TableFile("Exp")), builtIn);
}

TEST_F(GameStart, AFullDiskLosesNoRecords) {
  Start().playerData.coin = 4200;
  GameData::Instance().Save();
  std::filesystem::remove_all(folder + "/Resources");  // the start will try to write the tables again

  std::signal(SIGXFSZ, SIG_IGN);  // a write above the limit must fail, not end the process
  rlimit normalLimit{};
  getrlimit(RLIMIT_FSIZE, &normalLimit);
  const rlimit noSpace{0, normalLimit.rlim_max};  // every write fails, as on a full disk
  setrlimit(RLIMIT_FSIZE, &noSpace);
  auto& data = Start();
  const int64_t loadedCoins = data.playerData.coin;
  data.playerData.coin = 5000;
  const bool saved = data.Save();
  setrlimit(RLIMIT_FSIZE, &normalLimit);

  ExpectPlayable(data);
  EXPECT_EQ(loadedCoins, 4200);
  EXPECT_FALSE(saved);
  EXPECT_TRUE(data.Save()) << "the next save must write what could not be written before";
  EXPECT_EQ(Start().playerData.coin, 5000);
}

TEST_F(GameStart, AProcessKilledWhileSavingLeavesACompleteRecord) {
  Start().playerData.name = "Marlowe";
  GameData::Instance().Save();
  for (int round = 0; round < 20; ++round) {
    int saved[2];
    ASSERT_EQ(pipe(saved), 0);
    const pid_t child = fork();
    if (child == 0) {
      for (auto& data = GameData::Instance();;) {
        ++data.playerData.coin;
        data.assetData.framgents[std::to_string(data.playerData.coin % 500)] = {};  // records of many lengths
        data.Save();
        if (write(saved[1], "", 1) != 1) _exit(1);
      }
    }
    close(saved[1]);
    char byte;
    for (int saves = 0; saves <= round; ++saves) ASSERT_EQ(read(saved[0], &byte, 1), 1);
    kill(child, SIGKILL);  // during the next save
    waitpid(child, nullptr, 0);
    close(saved[0]);

    auto& data = Start();
    ASSERT_EQ(data.playerData.name, "Marlowe");
    ASSERT_GT(data.playerData.coin, round);
    ASSERT_EQ(storedValues().get("PlayerData.broken"), "");
  }
}

TEST_F(GameStart, SavingWithoutAChangeWritesNothing) {
  namespace fs = std::filesystem;
  Start().Save();
  const fs::path file = folder + "/preferences.json";
  const auto longAgo = fs::last_write_time(file) - std::chrono::hours(1);
  fs::last_write_time(file, longAgo);
  GameData::Instance().Save();
  EXPECT_EQ(fs::last_write_time(file), longAgo);
  EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write)
      << "the file contains the login token";
}

}  // namespace
