/*
 * Holds the player's stored records and the configuration tables, and keeps track of whether the
 * guest or the Facebook account is in use. The first call of Instance builds everything in a fixed
 * order: the constructor loads the records, then the tables are loaded, and then InitData adds
 * what the player lacks. Later logins and account changes update the identities, save them, and
 * only then announce a new account through SetCurrentAccount. Save stores the records and flushes
 * them. Restart drops the object, so that the next call of Instance loads everything again.
 */
#include "data/GameData.h"

#include <functional>
#include <utility>

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/NetData.h"
#include "data/downloads/BuiltInCopies.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/records/AchData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerBasicInfo.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/ConfigData.h"
#include "data/tables/events/ActivityComCostData.h"
#include "data/tables/events/ActivityContentData.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"
#include "data/tables/events/EventRewardsData.h"
#include "data/tables/items/AvatarFrameData.h"
#include "data/tables/items/AvatarIconData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/ChangeBetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/DynamicRsData.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/items/GameItemInfoData.h"
#include "data/tables/items/PurchaseItemData.h"
#include "data/tables/items/TableData.h"
#include "data/tables/offers/ChipPromotionData.h"
#include "data/tables/offers/DailyBounsData.h"
#include "data/tables/offers/PiggyData.h"
#include "data/tables/offers/PromotionArtData.h"
#include "data/tables/offers/PromotionItemData.h"
#include "data/tables/offers/SlotData.h"
#include "data/tables/offers/SystemRewardsData.h"
#include "data/tables/offers/VipBonusData.h"
#include "data/tables/play/AchievementData.h"
#include "data/tables/play/ChatData.h"
#include "data/tables/play/CountryData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/ShareData.h"
#include "data/tables/play/VsModeData.h"
#include "data/tables/play/WeekRankRewardData.h"
#include "engine/io/StoredValues.h"

namespace {

using CreateTable = std::unique_ptr<ConfigData> (*)(std::string name);

using LoadRule = ConfigData::Rule;
// The rule is a template argument, not a function argument. So each combination of row and rule is
// a plain function that fits into a CreateTable pointer.
template <class Row, LoadRule rule = LoadRule{}>
std::unique_ptr<ConfigData> Loader(std::string name) {
  return std::make_unique<ConfigTable<Row>>(std::move(name), rule);
}

// In loading order. `maxAttempts` limits how often a table is loaded until the game is closed.
const std::pair<const char*, CreateTable> kTables[] = {
    {"Exp", Loader<ExpData>},
    {"VsMode", Loader<VsModeData>},
    {"Country", Loader<CountryData, LoadRule{.isDownloadable = false}>},
    {"Cue", Loader<CueData, LoadRule{.maxAttempts = 6}>},
    {"Achievement", Loader<AchievementData>},
    {"Spin", Loader<SlotData>},
    {"ChangeBet", Loader<ChangeBetData>},
    {"SpinPay", Loader<SlotPayData>},
    {"SpinHalloween", Loader<SlotFestivalData>},
    {"Activity", Loader<ActivityData>},
    {"ActivityExchangeConfig", Loader<ActivityExchangeData>},
    {"ActivityContentConfig", Loader<ActivityContentData>},
    {"ActivityComCostConfig", Loader<ActivityComCostData>},
    {"ActivityGoodsPriceConfig", Loader<ActivityGoodsPriceData>},
    {"FragmentBox", Loader<BoxData>},
    {"CueFragment", Loader<FragmentData>},
    {"Table", Loader<TableData>},
    {"purchaseItem", Loader<PurchaseItemData>},
    {"RankRewards", Loader<WeekRankRewardData>},
    {"DailyBonus", Loader<DailyBounsData>},
    {"ChatPack", Loader<ChatData>},
    {"AvatarIcon", Loader<AvatarIconData>},
    {"AvatarFrame", Loader<AvatarFrameData>},
    {"Share", Loader<ShareData>},
    {"SystemRewards", Loader<SystemRewardsData>},
    {"PromotionArt", Loader<PromotionArtData, LoadRule{.maxAttempts = 6, .countsOnlyFailures = true}>},
    {"ChipPromotion", Loader<ChipPromotionData, LoadRule{.maxAttempts = 5}>},
    {"DynamicRs", Loader<DynamicRsData, LoadRule{.maxAttempts = 5}>},
    {"PromotionItems", Loader<PromotionItemData>},
};

// More tables, by the name of their class. The built-in text LoadingDatas lists the names of their files.
const std::map<std::string, CreateTable, std::less<>> kListedTables = {
    {"EventData", Loader<EventData>},
    {"EventRewardsData", Loader<EventRewardsData>},
    {"EventDailyTaskData", Loader<EventDailyTaskData>},
    {"EventDailyWinRewardData", Loader<EventDailyWinRewardData>},
    {"PiggyData", Loader<PiggyData>},
    {"VipBonusData", Loader<VipBonusData>},
    {"GameItemInfoData", Loader<GameItemInfoData>},
};

// The pointer is allocated and never deleted, so the data isn't destroyed with the static objects
// when the program ends. Only Restart destroys it.
std::unique_ptr<GameData>& TheGameData() {
  static auto& data = *new std::unique_ptr<GameData>;
  return data;
}

}  // namespace

// GameData's public members are references into this struct. `pool` is built from `player`, so
// `player` must stay declared before it. The struct is complete only from here on, which is why
// GameData's destructor is defined in this file.
struct GameData::Records {
  GuestPlayerInfo guest;
  FacebookPlayerInfo facebook;
  AssetData asset;
  SettingData setting;
  PlayerData player;
  AchData ach;
  RunningData running;
  PoolData pool{player};
  NetData net;
};

GameData& GameData::Instance() {
  auto& data = TheGameData();
  if (!data) {
    // The constructor runs while the pointer is still null, so nothing in LoadRecords may call
    // Instance, or it would create objects without end. LoadTables and InitData run after the
    // pointer is set, so code that they call can use Instance.
    data.reset(new GameData);
    data->LoadTables();
    data->InitData();
  }
  return *data;
}

void GameData::Restart() {
  // Nothing is saved here, so call Save first if changes must be kept. References from an earlier
  // call of Instance are invalid afterwards.
  TheGameData().reset();
  storedValues().clearCache();
}

namespace {
std::string currentAccount;  // the account whose data is loaded; empty before the first login on this device

void SetCurrentAccount(const std::string& id) {
  // Placeholders and a repeated login are no change of account. From an empty id, 17 is stored
  // silently, a second 17 is ignored, and 42 then raises the event.
  if (id.empty() || id == "undefined" || id == Var::INVALID_UID || id == currentAccount) return;
  if (std::exchange(currentAccount, id).empty()) return;         // the first login is no change
  GameData::Instance().settingData.friendOptionsUnsaid = false;  // don't send the old account's options
  GlobalEvent::onAccountChanged.Invoke();
}
}  // namespace

// `records_` must be initialized before the references, because their initializers read it.
GameData::GameData()
    : records_(std::make_unique<Records>()),
      GuestPlayer(records_->guest),
      FacebookPlayer(records_->facebook),
      assetData(records_->asset),
      settingData(records_->setting),
      playerData(records_->player),
      achData(records_->ach),
      runningData(records_->running),
      poolData(records_->pool),
      netData(records_->net) {
  LoadRecords();
}

GameData::~GameData() = default;

void GameData::LoadRecords() {
  GuestPlayer = RWData::Load<GuestPlayerInfo>(GuestPlayerInfo::PrefsKey);
  FacebookPlayer = RWData::Load<FacebookPlayerInfo>(FacebookPlayerInfo::PrefsKey);
  assetData = RWData::Load<AssetData>(AssetData::prefsKey);
  // Must follow the loading, which replaces the whole object and this flag with it.
  assetData.isOwn = true;
  settingData = RWData::Load<SettingData>(SettingData::prefsKey);
  playerData = RWData::Load<PlayerData>(PlayerData::prefsKey);
  achData = RWData::Load<AchData>(AchData::prefsKey);

  for (const auto* secret :
       {&playerData.token, &GuestPlayer.Token, &FacebookPlayer.Token, &FacebookPlayer.FacebookToken})
    Debuger::Hide(*secret);

  // GetToken returns INVALID_TOKEN when there is no token, and that text can end up in the player
  // record. So it counts as missing here.
  const auto isToken = [](const std::string& text) { return !text.empty() && text != Var::INVALID_TOKEN; };
  IsUsingFacebookPlayer = playerData.IsFacebookIdValid();
  if (!playerData.IsUserIdValid() || !isToken(playerData.token)) {
    // The player is new, or the player's record is damaged. Then the stored account and its token stay, and
    // the server sends everything else again. If the Facebook account has the same id as the guest account,
    // the player has unlinked it.
    IsUsingFacebookPlayer =
        FacebookPlayer.IsValid() && isToken(FacebookPlayer.Token) && FacebookPlayer.Id != GuestPlayer.Id;
    // GetUUID and GetToken choose the account by `IsUsingFacebookPlayer`, so the flag must be set
    // before these calls.
    playerData.id = GetUUID();
    playerData.token = GetToken();
    playerData.other_data.linkFacebookState = IsUsingFacebookPlayer;
  } else if (IsUsingFacebookPlayer) {
    // If the player record is intact, its id and token win, and the stored account is brought in
    // line with them.
    FacebookPlayer.Update(playerData.id, playerData.token, playerData.faceBookId);
  } else {
    GuestPlayer.Update(playerData.id, playerData.token);
  }
  currentAccount = playerData.IsUserIdValid() ? playerData.id : "";
}

void GameData::LoadTables() {
  for (const auto& [name, create] : kTables) tables_.push_back(create(name));
  try {
    // Each line has the form class|file: `PiggyData|Piggy` finds the loader for PiggyData and
    // gives it the name Piggy. If the text can't be read, the error is logged and the tables added
    // so far are still loaded.
    for (auto line : TxtReadUtil::ReadFromFileInResources("Brenn/_ConfigData/LoadingDatas")) {
      if (line.ends_with('\r')) line.pop_back();
      if (line.empty()) continue;
      const size_t separator = line.find('|');
      const auto loader = kListedTables.find(line.substr(0, separator));
      if (separator == line.npos || loader == kListedTables.end())
        Debuger::LogError("GameData", "LoadingDatas has a line without a known table: " + line);
      else
        tables_.push_back(loader->second(line.substr(separator + 1)));
    }
  } catch (const ConfigError& error) {
    Debuger::LogError("GameData", error.what());
  }
  for (const auto& table : tables_) table->LoadData();
  builtInCopies().Write();  // the copies of built-in tables that LoadData has added
}

void GameData::InitData() {
  // The player always needs a cue and a table, even if the stored ones are lost.
  if (settingData.startGameTimes == 0 || assetData.cues.empty() || assetData.tables.empty())
    assetData.InitData();
  // Counted only after the check above, which recognizes the first start by 0.
  ++settingData.startGameTimes;
  CueData::UpdateAll_Str();
}

bool GameData::Save() {
  assetData.Save(AssetData::prefsKey);
  settingData.Save(SettingData::prefsKey);
  playerData.Save(PlayerData::prefsKey);
  achData.Save(AchData::prefsKey);
  GuestPlayer.Save(GuestPlayerInfo::PrefsKey);
  FacebookPlayer.Save(FacebookPlayerInfo::PrefsKey);
  return SaveFlush();
}

bool GameData::SaveFlush() {
  const bool saved = storedValues().flush();
  // The event reports a change of the result, not every failure. If saving works, fails twice and
  // works again, it is raised once for the first failure and once for the recovery.
  if (std::exchange(isSaved_, saved) != saved) onSaveStateChanged.Invoke();
  return saved;
}

// Saves only the two account records and doesn't flush. For the other three, it only prepares the
// next Save.
void GameData::SaveIdentities() const {
  GuestPlayer.Save(GuestPlayerInfo::PrefsKey);
  FacebookPlayer.Save(FacebookPlayerInfo::PrefsKey);
  // An account's id, token and possessions belong together. So write these records completely, even if
  // another running copy of the game has changed them: with the comparison text "", every member counts as
  // changed.
  for (const auto key : {GuestPlayerInfo::PrefsKey, FacebookPlayerInfo::PrefsKey, PlayerData::prefsKey,
                         AssetData::prefsKey, AchData::prefsKey})
    storedValues().setComparisonText(key, "");
}

ConfigData* GameData::GetConfigData(const std::string& name) const {
  for (const auto& table : tables_)
    if (table->Name == name) return table.get();
  return nullptr;
}

void GameData::ReloadData(std::string fileName) {
  constexpr std::string_view kExtension = ".txt";
  // The search starts from the beginning each time, so it also finds an extension that the removal
  // itself has formed. `Cue.txt` becomes `Cue`, which is the form of the names in `kTables`.
  for (size_t at = fileName.find(kExtension); at != fileName.npos; at = fileName.find(kExtension))
    fileName.erase(at, kExtension.size());
  auto* table = GetConfigData(fileName);
  if (!table) return;
  Debuger::Log("GameData", "Reload data:" + fileName);
  table->LoadData();
  builtInCopies().Write();
  CueData::UpdateAll_Str();  // the new rows have the texts of fully charged cues
  onReloaded.Invoke();
}

bool GameData::IsAdFree() const { return playerData.other_data.adFree; }

void GameData::SetWinner(bool isSelf) {
  // The result is kept in three places, which must agree. `winId` is 0 for this player and 1 for
  // the opponent.
  poolData.isWin = netData.winData.isWin = isSelf;
  runningData.winId = isSelf ? 0 : 1;
}

// True if there is no account to log in with, so that a new guest account is needed.
bool GameData::IsCreateUUID() const { return !IsUsingFacebookPlayer && !GuestPlayer.IsValid(); }

std::string GameData::GetUUID() const {
  const auto& id = IsUsingFacebookPlayer ? FacebookPlayer.Id : GuestPlayer.Id;
  return id.empty() ? Var::INVALID_UID : id;
}

std::string GameData::GetToken() const {
  const auto& token = IsUsingFacebookPlayer ? FacebookPlayer.Token : GuestPlayer.Token;
  return token.empty() ? Var::INVALID_TOKEN : token;
}

void GameData::UpdateCurrPlayer(const std::string& id, const std::string& token, const std::string& fbId) {
  if (IsUsingFacebookPlayer)
    FacebookPlayer.Update(id, token, fbId);
  else
    GuestPlayer.Update(id, token);
  playerData.UpdateToken(token);
  SaveIdentities();
  SetCurrentAccount(id);
}

bool GameData::UseStoredGuest() {
  // A new StoredValues object reads the file again, so it finds what another running copy of the game
  // has written. ReadJsonString returns the names of the members that it can't read.
  GuestPlayerInfo stored;
  // Refuses once an account is known, so it can't replace one that is in use. The text must be
  // read before IsValid is called, because reading fills `stored`. A single unreadable member also
  // rejects the record.
  if (!currentAccount.empty() ||
      !stored.ReadJsonString(StoredValues().get(GuestPlayerInfo::PrefsKey)).empty() || !stored.IsValid())
    return false;
  Debuger::Hide(stored.Token);
  UpdateCurrPlayer(stored.Id, stored.Token, "");
  return true;
}

void GameData::SwitchToFacebookPlayer(const std::string& id, const std::string& token,
                                      const std::string& fbId, bool isNew) {
  IsUsingFacebookPlayer = true;
  FacebookPlayer.Update(id, token, fbId);
  // A new Facebook account takes the place of the guest. After a later switch back, there is no
  // guest account to use, and IsCreateUUID returns true.
  if (isNew) GuestPlayer.Reset();
  SaveIdentities();
  SetCurrentAccount(id);
}

void GameData::SwitchToGuestPlayer() {
  IsUsingFacebookPlayer = false;
  FacebookPlayer = {};
  playerData.other_data.linkFacebookState = false;  // the next start must use the guest account
  playerData.id = GuestPlayer.Id;
  playerData.token = GuestPlayer.Token;
  SaveIdentities();
  SetCurrentAccount(GuestPlayer.Id);
}

void GameData::DeleteCurruntAccountData() {
  playerData = {};
  achData.Clear();
  assetData = {};
  assetData.isOwn = true;
  // An empty asset record has no cue and no table, but the player always needs both.
  assetData.InitData();
  GuestPlayer.Reset();
  FacebookPlayer = {};
  IsUsingFacebookPlayer = false;  // otherwise no login would request a new guest account
  // Must come before Save, so that Save writes the emptied records completely. `currentAccount`
  // keeps the old id, so the next login with a new id counts as a change of account.
  SaveIdentities();
  Save();
}
