#include "ui/effects/ShowingWidgetMgr.h"

#include <algorithm>
#include <utility>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "engine/base/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTweens.h"
#include "ui/FoundMatch.h"
#include "ui/MenuLink.h"
#include "ui/SpriteName.h"
#include "ui/effects/EffectPanelCtr.h"
#include "ui/panel/DlgPanel.h"

namespace {
// Distance of the counter's centre from the left edge of the screen. When hidden, it is as far outside.
constexpr float kRoom = 80;
constexpr float kFade = 0.2f;             // of a balance: s
constexpr float kTop = 115, kPitch = 77;  // below the title bars of full-screen pages

Vec3 Shown(size_t place) { return {kRoom - UIRoot::screenWidth() / 2, kTop - kPitch * float(place), 0}; }

/// Returns whether items of this type can fly to a balance, a button or a counter.
bool CanHandle(int type) {
  static constexpr int kTypes[] = {Var::ITEM_TYPE_COIN,         Var::ITEM_TYPE_GEM,
                                   Var::ITEM_TYPE_PLAY_SPIN,    Var::ITEM_TYPE_CUE_FRAG_COIN,
                                   Var::ITEM_TYPE_BOX,          Var::ITEM_TYPE_HAMPER_COIN,
                                   Var::FESTIVAL_ITEM_TYPE_COIN};
  return std::find(std::begin(kTypes), std::end(kTypes), type) != std::end(kTypes);
}

int64_t Amount(int type, int id) {
  const auto& data = GameData::Instance();
  const AssetData& assets = data.assetData;
  switch (type) {
    case Var::ITEM_TYPE_COIN:
      return data.playerData.coin;
    case Var::ITEM_TYPE_GEM:
      return data.playerData.gem;
    case Var::ITEM_TYPE_PLAY_SPIN:
      return assets.freeSpinTimes;
    case Var::ITEM_TYPE_CUE_FRAG_COIN:
      return data.playerData.cuePieceNum;
    case Var::ITEM_TYPE_BOX: {
      const auto box = assets.boxes.find(AssetData::Key(id));
      return box == assets.boxes.end() ? 0 : box->second.num;
    }
  }
  for (const auto amount : ShowingWidgetMgr::amounts)
    if (const int64_t found = amount(type, id); found >= 0) return found;
  return -1;
}

bool IsInSight(const Widget& widget) {
  const Panel* panel = widget.panel();
  if (!panel || !widget.node().activeInTree() || widget.shownAlpha() <= 0) return false;
  const auto pages = scenes().active<Page>();
  return std::none_of(pages.begin(), pages.end(), [panel](const Page* page) {
    return page->M_IsVisible() && page->node().get<Panel>()->drawDepth() > panel->drawDepth();
  });
}

BalanceLabel* FindBalance(int type) {
  BalanceLabel* best = nullptr;
  for (BalanceLabel* balance : scenes().active<BalanceLabel>()) {
    if (!balance->Counts(type) || !IsInSight(*balance->label)) continue;
    if (!best || balance->label->panel()->drawDepth() > best->label->panel()->drawDepth()) best = balance;
  }
  return best;
}

/// Returns whether the window of a dialog covers the balance.
bool IsCovered(const BalanceLabel& balance) {
  const auto dialogs = scenes().active<DlgPanel>();
  return std::any_of(
      dialogs.begin(), dialogs.end(), [depth = balance.label->panel()->drawDepth()](auto* dialog) {
        return dialog->StaysWhenTaken() && dialog->node().template get<Panel>()->drawDepth() > depth;
      });
}
}  // namespace

void UIShowingWidget::Show(int type, int id, int64_t num, int64_t currNum, Vec3 from, Vec3 to) {
  SpriteName::UpdateUISpriteName(type, id, itemSprite);
  // The list of the player's items may arrive after the dialog has closed.
  const int64_t prevNum = std::max<int64_t>(currNum - num, 0);
  numLabel->setText(StrUtil::GetNumWithComma(prevNum));
  addNumLabel->setText("+" + StrUtil::GetNumWithComma(num));

  Panel& panel = *Ref<Panel>(node().get<Panel>());
  node().setPosition(from);
  panel.alpha = 0;
  Sequence way = sequence(*this);
  way.append(tween(*this, localPosition(node()), to, TweenDuration));
  way.join(tween(*this, alpha(panel), 1.0f, TweenDuration));
  way.call([this, prevNum, currNum] { Count(prevNum, std::max(prevNum, currNum)); });
  way.wait(ShowingDuration);
  way.append(tween(*this, localPosition(node()), from, TweenDuration));
  way.join(tween(*this, alpha(panel), 0.0f, TweenDuration));
  way.realTime().then([this] { node().destroy(); });
}

void UIShowingWidget::Count(int64_t prevNum, int64_t currNum) {
  tweenCount(*this, prevNum, currNum, ShowingDuration / 2, [this](int64_t now) {
    numLabel->setText(StrUtil::GetNumWithComma(now));
  }).realTime();
  tween(*this, localY(addNumLabel->node()), 30.0f, ShowingDuration).realTime();
  tween(*this, alpha(*addNumLabel), 0.5f, ShowingDuration).realTime();
}

ShowingWidgetMgr* ShowingWidgetMgr::Instance() { return scenes().first<ShowingWidgetMgr>(); }

size_t ShowingWidgetMgr::FreePlace() const {
  return size_t(std::find_if(places_.begin(), places_.end(), [](auto& taken) { return !taken; }) -
                places_.begin());
}

bool ShowingWidgetMgr::OnGetReward(int type, int id, int64_t num, Vec3 srcPos) {
  if (!CanHandle(type) || id < -1 || num < -1) return false;
  if (FlyToBalance(type, num, srcPos) || FlyToButton(type, id, srcPos)) return true;
  const size_t place = FreePlace();
  places_.resize(std::max(places_.size(), place + 1));
  places_[place] = &Fly(type, id, srcPos, node().toWorld(Shown(place)));
  after(
      *this, UIShowingWidget::TweenDuration, [=, this] { ShowWidget(type, id, num, place); }, true);
  return true;
}

/// Lets coins, gems or piece coins fly from the dialog to the balance.
bool ShowingWidgetMgr::FlyToBalance(int type, int64_t num, Vec3 srcPos) {
  auto* effects = scenes().first<EffectPanelCtr>();
  Ref<BalanceLabel> balance = effects && num > 0 ? FindBalance(type) : nullptr;
  if (!balance) return false;
  balance->Expect();
  if (IsCovered(*balance)) balance = BringForward(*balance);
  const bool coins = type == Var::ITEM_TYPE_COIN;
  CoinLaunch launch;
  launch.minVelocity = {-0.9f, 0.4f, 0};
  launch.maxVelocity = {0.5f, 1.6f, 0};
  launch.spawnOverVy = -0.3f;
  launch.stagger = 0.025f;
  launch.sprite = SpriteName::Money(type);
  launch.landed = [balance] {
    if (balance) balance->Arrive();
  };
  effects->Start1v1WinEffect(int(std::min<int64_t>(num, coins ? 10 : 6)), srcPos,
                             balance->sign->node().worldPosition(), {}, launch);
  return true;
}

/// Shows a copy of a covered balance for some seconds, in the upper left corner beside the dialog.
Ref<BalanceLabel> ShowingWidgetMgr::BringForward(BalanceLabel& covered) {
  constexpr float kLook = 2.2f;
  const bool coins = covered.Counts(Var::ITEM_TYPE_COIN);
  Node& made = *Ref<Node>(instantiate(coins ? "common/OwnCoins" : "common/OwnGems", &node(), false));
  const bool pieces = covered.Counts(Var::ITEM_TYPE_CUE_FRAG_COIN);
  made.setPosition({(coins ? 92 : pieces ? 69 : 233) - UIRoot::screenWidth() / 2, pieces ? 172 : 212, 0});
  const Ref<BalanceLabel> balance = made.get<BalanceLabel>();
  balance->sign->setSprite(covered.sign->spriteName);
  made.setActive(true);
  balance->plus->setActive(false);
  balance->StandFor(covered);
  balance->Expect();
  Widget& widget = *Ref<Widget>(made.get<Widget>());
  widget.setAlpha(0);
  Sequence stay = sequence(widget);
  stay.append(tween(widget, alpha(widget), 1.0f, kFade));
  stay.wait(kLook);
  stay.append(tween(widget, alpha(widget), 0.0f, kFade));
  stay.realTime().then([node = Ref<Node>(&made)] {
    if (node) node->destroy();
  });
  standIns_.push_back({balance, &covered, stay});
  return balance;
}

/// When the dialog closes early, the covered balance is visible again. So the coins fly there, and the copy
/// fades out.
void ShowingWidgetMgr::TakeBack() {
  std::erase_if(standIns_, [](StandIn& standIn) {
    if (!standIn.balance || !standIn.covered) return true;
    if (IsCovered(*standIn.covered)) return false;
    standIn.stay.kill();
    standIn.covered->Arrive();
    if (auto* effects = scenes().first<EffectPanelCtr>())
      effects->Redirect(standIn.balance->sign->node().worldPosition(),
                        standIn.covered->sign->node().worldPosition());
    Widget& widget = *standIn.balance->node().get<Widget>();
    tween(widget, alpha(widget), 0.0f, kFade).realTime().then([node = Ref<Node>(&widget.node())] {
      if (node) node->destroy();
    });
    return true;
  });
}

bool ShowingWidgetMgr::FlyToButton(int type, int id, Vec3 srcPos) {
  Node* button = type == Var::ITEM_TYPE_PLAY_SPIN       ? MenuLink::FindButton("prize wheel")
                 : type == Var::ITEM_TYPE_BOX           ? MenuLink::FindButton("cue boxes")
                 : type == Var::ITEM_TYPE_HAMPER_COIN   ? MenuLink::FindButton("hamper")
                 : type == Var::FESTIVAL_ITEM_TYPE_COIN ? MenuLink::FindButton("festival")
                                                        : nullptr;
  Widget* widget = button ? button->get<Widget>() : nullptr;
  if (!widget || !IsInSight(*widget)) return false;
  Fly(type, id, srcPos, button->worldPosition());
  tween(*widget, uniformScale(*button), 1.0f, 0.2f)
      .from(1.25f)
      .delay(UIShowingWidget::TweenDuration)
      .realTime();
  return true;
}

/// Lets the icon of an item fly to a position. The icon is destroyed when it has arrived.
Node& ShowingWidgetMgr::Fly(int type, int id, Vec3 from, Vec3 to) {
  Node& icon = *Ref<Node>(instantiate("Brenn/UI/UIFlyingReward", &node()));
  const Ref<Sprite> sprite = icon.get<Sprite>();
  SpriteName::UpdateUISpriteName_B(type, id, sprite);
  icon.setPosition(node().toLocal(from));
  tween(*sprite, uniformScale(icon), 0.6f, UIShowingWidget::TweenDuration).realTime();
  tween(*sprite, localPosition(icon), node().toLocal(to), UIShowingWidget::TweenDuration)
      .ease(Ease::QuadIn)
      .realTime()
      .then([node = Ref<Node>(&icon)] {
        if (node) node->destroy();
      });
  return icon;
}

void ShowingWidgetMgr::ShowWidget(int type, int id, int64_t num) {
  if (!FoundMatch::IsInMatch()) return ShowWidget(type, id, num, FreePlace());
  const auto same =
      std::ranges::find_if(later_, [&](auto& given) { return given.type == type && given.id == id; });
  if (same == later_.end())
    later_.push_back({type, id, num});
  else
    same->num += num;
}

void ShowingWidgetMgr::Update(float) {
  TakeBack();
  if (later_.empty() || FoundMatch::IsInMatch()) return;
  for (const Given& given : std::exchange(later_, {})) ShowWidget(given.type, given.id, given.num);
}

void ShowingWidgetMgr::ShowWidget(int type, int id, int64_t num, size_t place) {
  const int64_t currNum = Amount(type, id);
  if (currNum < 0)
    return logLine(LogLevel::Warning, "ShowingWidgetMgr", "nobody counts type " + std::to_string(type));
  const Vec3 to = Shown(place);
  Node& made = *Ref<Node>(instantiate("Brenn/UI/UIShowingWidget", &node()));
  Ref<UIShowingWidget>(made.get<UIShowingWidget>())
      ->Show(type, id, num, currNum, to - Vec3(2 * kRoom, 0, 0), to);
  places_.resize(std::max(places_.size(), place + 1));
  places_[place] = &made;
}
