/*
 * Connects the player's screens to the rest of the game at the start. Each function in the
 * namespace registers the classes of one area and adds its dialogs under the names by which they
 * are found; some also add menu links, modules, steps after a match or a script command. The links
 * and steps are stored functions that look up the game's state when they run, not when they are
 * added. `addPlayerTypes` calls all areas and is the only entry point.
 */
#include "player/PlayerTypes.h"

#include <cstdio>

#include "core/module/ModuleDef.h"
#include "core/module/ModuleManager.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "player/PlayerSamples.h"
#include "player/account/AccountDlgs.h"
#include "player/account/ChangeNameModule.h"
#include "player/account/FacebookAccount.h"
#include "player/achievements/AchGroupCtr.h"
#include "player/friends/FriendMgr.h"
#include "player/friends/TopBannerDlg.h"
#include "player/profile/AvatarIconItemDlgCtr.h"
#include "player/profile/ChangeNameDlgCtr.h"
#include "player/profile/CountryDlgs.h"
#include "player/profile/CreditModule.h"
#include "player/profile/CreditView.h"
#include "player/profile/LevelUpDlgs.h"
#include "player/profile/PlayerInfDlgCtr.h"
#include "player/profile/PlayerInfGroupCtr.h"
#include "player/profile/PlayerOwnCueDlgCtr.h"
#include "player/ranking/RankDlgs.h"
#include "player/ranking/RankGroupCtr.h"
#include "player/settings/CreditContentCtr.h"
#include "player/settings/SettingDlgCtr.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/ResultSteps.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

void addProfile() {
  TYPES(types(), ProfileBody, PlayerInfDlgCtr, PlayerInfGroupCtr, OwnedCueItem, PlayerOwnCueDlgCtr,
        AvatarIconItem, AvatarFrameItem, AvatarIconItemDlgCtr, ChangeNameDlgCtr, ChangeCountryDlgCtr,
        ConfirmCountryDlgCtr, CreditView, ReportDlgCtr, CreditInfoDlgCtr)
  DlgPanelCtr::Add<PlayerInfDlgCtr>("PlayerInfDlg");
  DlgPanelCtr::Add<PlayerInfGroupCtr>("/menu/Profile");
  DlgPanelCtr::Add<PlayerOwnCueDlgCtr>("PlayerOwnCueDlg");
  DlgPanelCtr::Add<AvatarIconItemDlgCtr>("AvatarIconItemDlg");
  DlgPanelCtr::Add<ChangeNameDlgCtr>("ChangeNameDlg");
  DlgPanelCtr::Add<ChangeCountryDlgCtr>("ChangeCountryDlg");
  DlgPanelCtr::Add<ConfirmCountryDlgCtr>("ConfirmCountryDlg");
  DlgPanelCtr::Add<ReportDlgCtr>("ReportDlg");
  DlgPanelCtr::Add<CreditInfoDlgCtr>("CreditInfoDlg");
  MenuLink::Register("profile", [] { DlgPanelCtr::Open<PlayerInfGroupCtr>(0.5f); });
  ModuleManager::Instance().AddType<CreditModule>();
  // This step only shows the credit bar and doesn't wait for the player: rating the opponent is optional.
  ResultSteps::Add("credit bar", [](auto onDone) {
    const PoolData& match = GameData::Instance().poolData;
    // After a won tournament match the bar stays hidden, and so it does for an opponent who is
    // already a friend. A lost tournament match against a stranger shows it.
    const bool hasWonInTournament = match.isTour && match.isWin;  // the next round follows, if there is one
    if (!hasWonInTournament && !FriendMgr::Instance().IsFriend(match.GetOppoData().id))
      ModuleManager::Instance().SendMessage(ModuleDef::CreditModule, "Show", "");
    // Runs in every case, also when no bar is shown, because it is this step's only signal that it
    // has finished.
    onDone();
  });
}

void addLevels() {
  TYPES(types(), LevelUpDlgCtr, UnlockModeDlgCtr, UnlockCueDlgCtr)
  DlgPanelCtr::Add<LevelUpDlgCtr>("LevelUpDlg", BackKey::Ignored);
  // The back key is ignored in this dialog and in the level-up dialog; the dialog for cues keeps
  // the default behaviour.
  DlgPanelCtr::Add<UnlockModeDlgCtr>("UnlockModeDlg", BackKey::Ignored);
  DlgPanelCtr::Add<UnlockCueDlgCtr>("UnlockCueDlg");
  // Hands `onDone` on instead of calling it here, so this step ends when `ShowAll` calls it,
  // unlike the credit bar's step, which ends at once.
  ResultSteps::Add("level-up", [](auto onDone) { LevelUpDlgCtr::ShowAll(GameMgr::Instance(), onDone); });
}

void addRanking() {
  TYPES(types(), RankItem, RankLeader, RankTopGroupCtr, RankGroupCtr, RankResultDlgCtr, RankRuleDlgCtr)
  DlgPanelCtr::Add<RankGroupCtr>("/menu/Ranking");
  DlgPanelCtr::Add<RankResultDlgCtr>("RankResultDlg");
  DlgPanelCtr::Add<RankRuleDlgCtr>("RankRuleDlg");
  MenuLink::Register("ranking", [] { DlgPanelCtr::Open<RankGroupCtr>(0.5f); });
}

void addAchievements() {
  TYPES(types(), AchievementMgr, AchItem, AchGroupCtr)
  DlgPanelCtr::Add<AchGroupCtr>("/menu/Awards");
  MenuLink::Register("achievements", [] { DlgPanelCtr::Open<AchGroupCtr>(0.5f); });
  Script::add("achieve", [](Script::Call& call) {  // achieve <id> [<progress>]
    int id = 0, num = 1;
    // sscanf returns how many numbers it has read. "5" gives id 5 and leaves the progress at 1, "5
    // 20" sets both, and an empty text or "abc" reads none and fails.
    if (std::sscanf(call.argumentText.c_str(), "%d %d", &id, &num) < 1) return Script::Result::Failed;
    // Sends the same notice that others can listen to for progress; the command doesn't check
    // whether the id exists, and still reports Done.
    PoolData::onAchievementProgress.Invoke(id, num);
    return Script::Result::Done;
  });
}

void addAccount() {
  TYPES(types(), FacebookAccount, AccountInfoCtr, DelAccountDlgCtr, RecoverAccountDlgCtr, FacebookDlgCtr,
        FacebookLoginAuthDlgCtr)
  DlgPanelCtr::Add<DelAccountDlgCtr>("DelAccountDlg");
  DlgPanelCtr::Add<RecoverAccountDlgCtr>("RecoverAccountDlg");
  DlgPanelCtr::Add<FacebookDlgCtr>("FacebookDlg");
  DlgPanelCtr::Add<FacebookLoginAuthDlgCtr>("FacebookLoginAuthDlg");
  MenuLink::Register("delete account", [] { DlgPanelCtr::Open<DelAccountDlgCtr>(0.3f); });
  ModuleManager::Instance().AddType<ChangeNameModule>();
}

void addFriends() {
  TYPES(types(), FriendMgr, PlayerCard, FriendAddResultDlgCtr)
  DlgPanelCtr::Add<FriendAddResultDlgCtr>("FriendAddResultDlg");
}

void addSettings() {
  TYPES(types(), SettingDlgCtr, CreditContentCtr)
  DlgPanelCtr::Add<SettingDlgCtr>("SettingDlg");
  MenuLink::Register("settings", [] { DlgPanelCtr::Open<SettingDlgCtr>(0.5f); });
}

}  // namespace

void addPlayerTypes() {
  addProfile();
  addLevels();
  addRanking();
  addAchievements();
  addAccount();
  addFriends();
  addSettings();
  // Comes last, when every dialog that gets a sample has been added by the calls above.
  addPlayerSamples();
}
