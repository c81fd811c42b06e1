/*
 * Opens the settings through their menu link in a small UI tree, works their controls and checks
 * what reaches SettingData, the stored values and the dialog's own labels and panels. The fixture
 * loads the tree, initializes UIMgr2D and then opens the dialog, in this order, so each test
 * starts with `dialog` set. Settings and network state live in singletons, so a test that changes
 * NetMgr must set it back.
 */
#include "core/CoreTypes.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/input/Touch.h"
#include "engine/io/StoredValues.h"
#include "net/NetMgr.h"
#include "player/PlayerTypes.h"
#include "player/settings/SettingDlgCtr.h"
#include "ui/MenuLink.h"
#include "ui/Screens.h"
#include "ui/host/UIMgr2D.h"

namespace {
class SettingsTest : public Screens {
 protected:
  SettingsTest() {
    GameData::Restart();
    if (!types().find("SettingDlgCtr")) {
      addCoreTypes(types());
      addPlayerTypes();
    }
    // UIMgr2D refers to its two children by name, so "dialogs" and "shield" must match the names
    // in `children`.
    stage.load(
        R"({ "name": "UI", "components": [{ "type": "UIMgr2D", "dlgPanelCtr": "dialogs", "eventShieldPanel": "shield" }],
      "children": [{ "name": "dialogs", "components": [{ "type": "DlgPanelCtr" }] }, { "name": "shield", "active": false }] })");
    UIMgr2D::Instance().Init();
    Open();
  }
  void Open() {
    MenuLink::Open("settings");
    stage.seconds(1);
    dialog = UIMgr2D::Instance().dlgPanelCtr->getIfLoaded<SettingDlgCtr>();
  }
  // Not owned: the dialog belongs to the UI tree. Open() sets it.
  SettingDlgCtr* dialog = nullptr;
};

TEST_F(SettingsTest, EachSwitchChangesOnlyItsSetting) {
  const struct {
    Ref<Toggle> SettingDlgCtr::*button;
    bool SettingData::*setting;
  } switches[] = {{&SettingDlgCtr::musicBtn, &SettingData::musicOn},
                  {&SettingDlgCtr::soundBtn, &SettingData::soundOn},
                  {&SettingDlgCtr::vibrateBtn, &SettingData::vibratingOn},
                  {&SettingDlgCtr::notifyBtn, &SettingData::notificationOn},
                  {&SettingDlgCtr::tapToAimBtn, &SettingData::IsTapToAim},
                  {&SettingDlgCtr::disableChatBtn, &SettingData::DisableChat},
                  {&SettingDlgCtr::disableGuideLineBtn, &SettingData::DisableGuideLineInOffline},
                  {&SettingDlgCtr::allowAddAsFriendBtn, &SettingData::AllowAddAsFriend},
                  {&SettingDlgCtr::showOnlineStatusBtn, &SettingData::ShowOnlineStatusToFriends},
                  {&SettingDlgCtr::powerBarLeftBtn, &SettingData::IsPowerBarLeft}};
  SettingData& settings = GameData::Instance().settingData;
  for (const auto& [button, setting] : switches) {
    // A copy in which one setting is flipped. Comparing the whole JSON below also reveals a button
    // that changes a second setting or the wrong one.
    SettingData expected = settings;
    expected.*setting = !(expected.*setting);
    Toggle& pressed = *(dialog->*button);
    const std::string name = pressed.node().parent()->name() + "/" + pressed.node().name();
    // Before the press, the button must show the current value, the opposite of the expected one.
    EXPECT_NE(pressed.on, expected.*setting) << name;
    pressed.OnClick();
    // Without a connection, a change of a friend option also sets this flag.
    expected.friendOptionsUnsaid = settings.friendOptionsUnsaid;
    EXPECT_EQ(settings.ToJsonString(), expected.ToJsonString()) << name;
  }
  dialog->cueSensitiveFastBtn->OnClick();
  EXPECT_EQ(settings.cueSensitiveLevel, Var::CUE_SENSITIVE_LEVEL_HIGH);
  dialog->cueSensitiveSlowBtn->OnClick();
  EXPECT_EQ(settings.cueSensitiveLevel, Var::CUE_SENSITIVE_LEVEL_LOW);

  dialog->OnClose();
  EXPECT_EQ(StoredValues().get(SettingData::prefsKey), settings.ToJsonString())
      << "the settings would be lost if the game were killed now";
}

TEST_F(SettingsTest, ASwitchFollowsAChangeFromTheServer) {
  GameData::Instance().settingData.AllowAddAsFriend = false;
  UIMgr2D::Instance().UpdateUI_Out();
  EXPECT_FALSE(dialog->allowAddAsFriendBtn->on);
}

TEST_F(SettingsTest, ACancelledPressDoesNotCloseTheCredits) {
  dialog->OnCreadit();
  stage.steps();
  // The finger stays down while the key cancels the press. It is lifted later, so that the tap
  // after it is a new press, which does close the credits.
  touch().fingerDown(Touch::pixelOf(*dialog->creditsContent->get<Widget>()));
  stage.steps();
  // `Game`, which handles the back key, doesn't exist in this test. So the key only cancels the press.
  touch().key("back");
  stage.steps();
  EXPECT_TRUE(dialog->creditsContent->activeSelf())
      << "a press that the back key has cancelled must not close the credits";
  touch().fingerUp(touch().point());
  EXPECT_TRUE(stage.tap("Content/credits"));
  EXPECT_FALSE(dialog->creditsContent->activeSelf());
  EXPECT_FALSE(dialog->disconnectBtn->activeSelf())
      << "a hidden button must stay hidden when the credits close";
}

TEST_F(SettingsTest, AFrozenAccountSeesAppealInsteadOfSupport) {
  NetMgr& net = NetMgr::Instance();
  net.IsFreezed = true;
  // The year in which the freeze ends, and the caption of the button.
  const std::pair<int, const char*> captions[] = {{9999, "Appeal"}, {2020, "Support"}};
  // IsFreezed stays true in both rounds, so the year alone decides: a freeze that ended in 2020 no
  // longer offers an appeal.
  for (auto [year, text] : captions) {
    net.CancelFreezeTime.Year = year;
    dialog->UpdateUI();
    EXPECT_EQ(dialog->supportLabel->text, text);
  }
  // NetMgr outlives the test, so the flag must not stay set for the next one.
  net.IsFreezed = false;
}

TEST_F(SettingsTest, TheSettingsCloseBeforeTheTutorialOpens) {
  bool hasOpenedAfterClosing = false;
  // The handler notes whether the dialog is already hidden at the moment of the call. If the
  // tutorial opened too early, the value would stay false and the last check would fail. The
  // lambda refers to a local variable, so the link must be removed before the test ends.
  MenuLink::Register("tutorial", [&] { hasOpenedAfterClosing = !dialog->M_IsVisible(); });
  dialog->OnTutorial();
  EXPECT_FALSE(hasOpenedAfterClosing);
  stage.seconds(2);
  EXPECT_TRUE(hasOpenedAfterClosing);
  MenuLink::Remove("tutorial");
}
}  // namespace
