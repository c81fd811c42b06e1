/*
 * Checks dialogs, sliding screens, menu badges and tabs in small scenes that run without a player.
 * The fixture restarts the game data and loads a menu, a dialog host and a shield, and then
 * initializes `UIMgr2D`. The tests open something, let time pass with `stage.seconds` so that
 * animations can finish, and then tap nodes by path or read their state. `MenuView` stands in for
 * the game's menu and records whether a screen covers it.
 */
#include "Screens.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "ui/MenuLink.h"
#include "ui/Tabs.h"
#include "ui/UIBadgeButton.h"
#include "ui/host/UIMgr2D.h"
#include "ui/panel/SlideScreen.h"
#include "ui/prompts/AskDlgs.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
/// A page that counts its refreshes.
class AwardsPage : public SlideScreen {
 public:
  void Refresh() override { ++refreshed; }
  int refreshed = 0;
};
/// The view below the dialogs.
class MenuView : public Component, public RootView {
 public:
  void OnCovered(bool covered) override { isCovered = covered; }
  bool isCovered = false;
};

class HostTest : public Screens {
 protected:
  HostTest() {
    GameData::Restart();
    // The fixture is constructed again for each test, so the types are added only if they are not
    // there yet. Both are added together, so looking for one is enough. This must precede the
    // load, whose layout names `MenuView`.
    if (!types().find("AwardsPage")) TYPES(types(), AwardsPage, MenuView)
    stage.load(
        R"({ "name": "UI", "components": [{ "type": "UIMgr2D", "dlgPanelCtr": "dialogs", "eventShieldPanel": "shield" }],
      "children": [{ "name": "menu", "components": [{ "type": "MenuView" }] },
        { "name": "dialogs", "components": [{ "type": "DlgPanelCtr" }] }, { "name": "shield", "active": false }] })");
    UIMgr2D::Instance().Init();
  }
  DlgPanelCtr& host() { return *DlgPanelCtr::Instance(); }
};

TEST_F(HostTest, TheDialogOpenedLastIsOnTop) {
  auto* tip = DlgPanelCtr::Open<TipDlgCtr>("One");
  auto* question = DlgPanelCtr::Open<ConfirmDlgCtr>(/*duration=*/0.5f, "Two", "?", [] {});
  stage.seconds(1);
  EXPECT_FALSE(stage.tap("TipDlg/Content/yes")) << "the dialog is covered";
  DlgPanelCtr::Open<TipDlgCtr>("Three");  // the same dialog as `tip`, with a new text
  stage.seconds(1);
  EXPECT_TRUE(stage.tap("TipDlg/Content/yes"));
  // `tip` comes from the first call, so this also shows that opening "Three" reused that dialog
  // instead of creating a second one.
  EXPECT_FALSE(tip->M_IsVisible());
  EXPECT_TRUE(stage.tap("ConfirmDlg/Content/no"));
  stage.seconds(1);
  EXPECT_FALSE(question->M_IsVisible());
}

TEST_F(HostTest, ADialogThatFitsItsTextHasNoScrollBar) {
  std::string text = "One line";
  // Tries texts of 1 to 11 lines. A `visiblePart` of 1 means that the whole text is in view. Each
  // round closes the dialog before the next one opens it again.
  for (int lines = 1; lines < 12; ++lines, text += "\nand another") {
    DlgPanelCtr::Open<TipDlgCtr>(text);
    stage.seconds(1);
    EXPECT_EQ(stage.find("TipDlg/Content/text/bar")->get<ScrollBar>()->visiblePart, 1) << lines << " lines";
    stage.tap("TipDlg/Content/yes");
    stage.seconds(1);
  }
}

TEST_F(HostTest, ALongTitleFromTheServerFitsTheSmallestScreen) {
  constexpr float kSmallestScreen = 640;  // design units
  auto* notice = DlgPanelCtr::Open<GlobalNoticeDlgCtr>("Server maintenance on Friday from 12:00 to 14:00 UTC",
                                                       "The hall is closed then.", "");
  stage.seconds(1);
  const Label& title = *notice->title_UILabel;
  // The rectangle is in the label's own units, before scaling. A title 800 wide at a scale of 0.7
  // would take up 560 and fit.
  EXPECT_LT(title.localRect().w * title.node().scale().x, kSmallestScreen);
  // Shows the same dialog again, so a scale left over from the long title would be noticed.
  notice->Show("News", "The hall is open again.", "");
  stage.steps();
  EXPECT_EQ(title.node().scale().x, 1) << "a short title must have its normal size again";
}

TEST_F(HostTest, OneClassMayHaveSeveralLayouts) {
  // The game has already added this class with the layout "SpecialTipDlg".
  DlgPanelCtr::Add<SpecialTipDlgCtr>("ResultDlg");
  EXPECT_NE(host().get<SpecialTipDlgCtr>("SpecialTipDlg"), nullptr);
  EXPECT_THROW(host().get<SpecialTipDlgCtr>(), std::logic_error) << "two layouts are possible";
  // An unknown layout name gives null, while leaving out the name throws as soon as two layouts
  // share the class.
  EXPECT_EQ(host().get<SpecialTipDlgCtr>("NoDlg"), nullptr);
}

TEST_F(HostTest, ASlidingScreenCoversTheMenuOnceItHasArrived) {
  DlgPanelCtr::Add<AwardsPage>("/test/awards");
  auto* menu = stage.find("menu")->get<MenuView>();
  Node* created = instantiateText(
      R"({ "name": "awards", "active": false, "panel": true, "components": [{ "type": "AwardsPage" }],
    "children": [{ "name": "new", "active": false }, { "name": "list" }] })",
      &host().node());
  auto& page = *created->get<AwardsPage>();
  page.ShowIn(0.5f);
  EXPECT_FALSE(created->find("new")->activeSelf()) << "nodes that the layout hides must stay hidden";
  EXPECT_TRUE(created->find("list")->activeInTree());
  // The slide takes 0.5 s. The first check comes after 0.3 s, in the middle of it, and the second
  // after 0.7 s, when the page has arrived.
  stage.seconds(0.3f);
  EXPECT_FALSE(page.IOnBackHide() || game.scene->CanNextPanelShow() || menu->isCovered)
      << "the page is still sliding";
  stage.seconds(0.4f);
  EXPECT_TRUE(menu->isCovered && game.scene->CanNextPanelShow());
  game.scene->OnBack();
  EXPECT_FALSE(menu->isCovered) << "the menu is visible again while the page leaves";
  stage.seconds(1);
  EXPECT_FALSE(page.M_IsVisible());
  page.ShowIn(0.5f);
  stage.seconds(1);
  // Unlike `OnBack`, this is checked without any time passing afterwards, and only once the page
  // has fully covered the menu again.
  page.ForceHide();
  EXPECT_FALSE(menu->isCovered);
}

TEST_F(HostTest, BadgesStayOnTheirButtonsAndHideOffline) {
  // The badge is kept under the name "mail", not in a node, so the button that is loaded later can
  // pick it up.
  MenuLink::SetBadge("mail", 3);  // before the menu exists
  stage.load(
      R"({ "use": "menu/BarButton", "name": "mail", "components": [{ "type": "MenuLink", "to": "mail" }] })");
  Node& button = *stage.find("mail");
  const Node& badge = *button.find("badge");
  EXPECT_FALSE(badge.activeInTree()) << "without a registered screen, there must be no badge";
  MenuLink::Register("mail", [] {});
  EXPECT_TRUE(badge.activeInTree());
  EXPECT_EQ(badge.find("caption")->get<Label>()->text, "3");
  SetItemVisible(&button, false);
  ShowAsInLayout(button);
  EXPECT_TRUE(badge.activeInTree()) << "the badge must return with the button";
  MenuLink::ShowPointingHand("mail", true);
  MenuLink::SetBadge("mail", "💬");
  EXPECT_TRUE(button.find("pointingHand")->activeInTree());
  // Offline play hides the badge and the hand but must not forget them: the same text has to
  // return below, without another `SetBadge`.
  GameData::Instance().netData.playOnOffline = true;
  MenuLink::UpdateBadgesAndEffects();
  EXPECT_FALSE(badge.activeSelf() || button.find("pointingHand")->activeSelf());
  GameData::Instance().netData.playOnOffline = false;
  MenuLink::UpdateBadgesAndEffects();
  EXPECT_EQ(badge.find("caption")->get<Label>()->text, "💬");
  // Badges, hands and registered screens are kept by name outside the stage, so the test takes
  // back all three.
  MenuLink::SetBadge("mail", 0);
  MenuLink::ShowPointingHand("mail", false);
  MenuLink::Remove("mail");
  EXPECT_FALSE(badge.activeSelf() || button.find("pointingHand")->activeSelf());
}

TEST_F(HostTest, TabsShowOnePageEach) {
  stage.load(
      R"({ "name": "page", "components": [{ "type": "Tabs", "tabs": ["a", "b"], "pages": ["one", "two"] }], "children": [
    { "use": "common/Tab", "name": "a", "at": [-100, 0] }, { "use": "common/Tab", "name": "b", "at": [100, 0] },
    { "name": "one" }, { "name": "two" }] })");
  Node& page = *stage.find("page");
  Tabs& tabs = *page.get<Tabs>();
  std::string openedTabs;
  tabs.onTab.connect(tabs, [&](int tab) { openedTabs += std::to_string(tab); });
  tabs.Open();
  EXPECT_TRUE(stage.tap("page/b"));
  EXPECT_TRUE(stage.tap("page/b"));
  // `Open` without an argument adds the 0 and the first tap on b adds the 1. The second tap must
  // add nothing.
  EXPECT_EQ(openedTabs, "01") << "a tap on the open tab must change nothing";
  EXPECT_TRUE(page.find("two")->activeSelf() && !page.find("one")->activeSelf());
  // Tab b is open here, so page "one" has to stay hidden when its parent returns.
  SetItemVisible(&tabs.node(), false);
  SetItemVisible(&tabs.node(), true);
  EXPECT_FALSE(page.find("one")->activeSelf()) << "showing the parent must not show all pages";
  // Opening a tab from code must switch the page and also the `on` state of both tab buttons, just
  // as a tap does.
  tabs.Open(0);
  EXPECT_TRUE(page.find("one")->activeSelf() && tabs.tabs[0]->on && !tabs.tabs[1]->on);
}
}  // namespace
