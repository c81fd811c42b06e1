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
// Distance of a counter's centre from the left edge of the screen. When hidden, it is as far outside.
constexpr float kCounterX = 80;
// Position of the upper counter, below the title bars of full-screen pages, and the distance between
// counters.
constexpr float kTopCounterY = 115, kCounterDistance = 77;
constexpr float kFadeSeconds = 0.2f;  // of the copy of a balance

Vec3 CounterPosition(size_t slot) {
  return {kCounterX - UIRoot::screenWidth() / 2, kTopCounterY - kCounterDistance * float(slot), 0};
}

/// Returns whether items of this type can fly to a balance, a button or a counter.
bool CanHandle(int type) {
  static constexpr int kTypes[] = {Var::ITEM_TYPE_COIN,         Var::ITEM_TYPE_GEM,
                                   Var::ITEM_TYPE_PLAY_SPIN,    Var::ITEM_TYPE_CUE_FRAG_COIN,
                                   Var::ITEM_TYPE_BOX,          Var::ITEM_TYPE_HAMPER_COIN,
                                   Var::FESTIVAL_ITEM_TYPE_COIN};
  return std::find(std::begin(kTypes), std::end(kTypes), type) != std::end(kTypes);
}

/// Returns how many of an item the player has; -1: unknown.
int64_t OwnedAmount(int type, int id) {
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
  for (const auto getAmount : ShowingWidgetMgr::amountGetters)
    if (const int64_t amount = getAmount(type, id); amount >= 0) return amount;
  return -1;
}

/// Returns whether the widget is visible, and no open page covers it.
bool IsInSight(const Widget& widget) {
  const Panel* panel = widget.panel();
  if (!panel || !widget.node().activeInTree() || widget.shownAlpha() <= 0) return false;
  const auto pages = scenes().active<Page>();
  return std::none_of(pages.begin(), pages.end(), [panel](const Page* page) {
    return page->M_IsVisible() && page->node().get<Panel>()->drawDepth() > panel->drawDepth();
  });
}

/// Returns the uppermost visible balance of the item type, or null.
BalanceLabel* FindBalance(int type) {
  BalanceLabel* top = nullptr;
  for (BalanceLabel* balance : scenes().active<BalanceLabel>()) {
    if (!balance->ShowsBalanceOf(type) || !IsInSight(*balance->label)) continue;
    if (!top || balance->label->panel()->drawDepth() > top->label->panel()->drawDepth()) top = balance;
  }
  return top;
}

/// Returns whether the window of a dialog covers the balance. Ignores dialogs that close when the player
/// takes the reward.
bool IsCovered(const BalanceLabel& balance) {
  const auto dialogs = scenes().active<DlgPanel>();
  return std::any_of(
      dialogs.begin(), dialogs.end(), [depth = balance.label->panel()->drawDepth()](auto* dialog) {
        return dialog->StaysOpenAfterReward() && dialog->node().template get<Panel>()->drawDepth() > depth;
      });
}
}  // namespace

void UIShowingWidget::Show(int type, int id, int64_t num, int64_t currNum, Vec3 from, Vec3 to) {
  SpriteName::UpdateUISpriteName(type, id, itemSprite);
  // `currNum` is too small if the server hasn't sent the new amount yet.
  const int64_t prevNum = std::max<int64_t>(currNum - num, 0);
  numLabel->setText(StrUtil::GetNumWithComma(prevNum));
  addNumLabel->setText("+" + StrUtil::GetNumWithComma(num));

  Panel& panel = mustExist(node().get<Panel>());
  node().setPosition(from);
  panel.alpha = 0;
  Sequence animation = sequence(*this);
  animation.append(tween(*this, localPosition(node()), to, TweenDuration));
  animation.join(tween(*this, alpha(panel), 1.0f, TweenDuration));
  animation.call([this, prevNum, currNum] { Count(prevNum, std::max(prevNum, currNum)); });
  animation.wait(ShowingDuration);
  animation.append(tween(*this, localPosition(node()), from, TweenDuration));
  animation.join(tween(*this, alpha(panel), 0.0f, TweenDuration));
  animation.realTime().then([this] { node().destroy(); });
}

void UIShowingWidget::Count(int64_t prevNum, int64_t currNum) {
  tweenCount(*this, prevNum, currNum, ShowingDuration / 2, [this](int64_t now) {
    numLabel->setText(StrUtil::GetNumWithComma(now));
  }).realTime();
  tween(*this, localY(addNumLabel->node()), 30.0f, ShowingDuration).realTime();
  tween(*this, alpha(*addNumLabel), 0.5f, ShowingDuration).realTime();
}

ShowingWidgetMgr* ShowingWidgetMgr::Instance() { return scenes().first<ShowingWidgetMgr>(); }

size_t ShowingWidgetMgr::FindFreeSlot() const {
  const auto free = std::find_if(slots_.begin(), slots_.end(), [](auto& slot) { return !slot; });
  return size_t(free - slots_.begin());
}

bool ShowingWidgetMgr::OnGetReward(int type, int id, int64_t num, Vec3 srcPos) {
  if (!CanHandle(type) || id < -1 || num < -1) return false;
  if (FlyToBalance(type, num, srcPos) || FlyToButton(type, id, srcPos)) return true;
  const size_t slot = FindFreeSlot();
  slots_.resize(std::max(slots_.size(), slot + 1));
  slots_[slot] = &FlyIcon(type, id, srcPos, node().toWorld(CounterPosition(slot)));
  after(
      *this, UIShowingWidget::TweenDuration, [=, this] { ShowWidget(type, id, num, slot); },
      /*realTime=*/true);
  return true;
}

/// Lets coins, gems or piece coins fly from the dialog to the balance.
bool ShowingWidgetMgr::FlyToBalance(int type, int64_t num, Vec3 srcPos) {
  auto* effects = scenes().first<EffectPanelCtr>();
  Ref<BalanceLabel> balance = effects && num > 0 ? FindBalance(type) : nullptr;
  if (!balance) return false;
  balance->WaitForCoins();
  if (IsCovered(*balance)) balance = ShowBalanceCopy(*balance);
  const int maxFlying = type == Var::ITEM_TYPE_COIN ? 10 : 6;
  CoinLaunch launch;
  launch.minVelocity = {-0.9f, 0.4f, 0};
  launch.maxVelocity = {0.5f, 1.6f, 0};
  launch.spawnOverVy = -0.3f;
  launch.secondsBetweenCoins = 0.025f;
  launch.sprite = SpriteName::CurrencyIcon(type);
  launch.onLanded = [balance] {
    if (balance) balance->OnCoinsArrived();
  };
  effects->Start1v1WinEffect(int(std::min<int64_t>(num, maxFlying)), srcPos,
                             balance->sign->node().worldPosition(), {}, launch);
  return true;
}

/// Shows a copy of a covered balance for some seconds, in the upper left corner beside the dialog.
Ref<BalanceLabel> ShowingWidgetMgr::ShowBalanceCopy(BalanceLabel& covered) {
  constexpr float kVisibleSeconds = 2.2f;
  const bool isCoins = covered.ShowsBalanceOf(Var::ITEM_TYPE_COIN);
  const bool isPieces = covered.ShowsBalanceOf(Var::ITEM_TYPE_CUE_FRAG_COIN);
  Node& created = mustExist(instantiate(isCoins ? "common/OwnCoins" : "common/OwnGems", &node(),
                                        /*active=*/false));
  // Coins are on the left, gems beside them, and piece coins below them.
  const float fromLeft = isCoins ? 92 : isPieces ? 69 : 233;
  created.setPosition({fromLeft - UIRoot::screenWidth() / 2, isPieces ? 172 : 212, 0});
  const Ref<BalanceLabel> balance = created.get<BalanceLabel>();
  // Piece coins use the layout of the gems, with another icon.
  balance->sign->setSprite(covered.sign->spriteName);
  created.setActive(true);
  balance->plus->setActive(false);
  balance->CopyFrom(covered);
  balance->WaitForCoins();
  Widget& widget = mustExist(created.get<Widget>());
  widget.setAlpha(0);
  Sequence fades = sequence(widget);
  fades.append(tween(widget, alpha(widget), 1.0f, kFadeSeconds));
  fades.wait(kVisibleSeconds);
  fades.append(tween(widget, alpha(widget), 0.0f, kFadeSeconds));
  fades.realTime().then([node = Ref<Node>(&created)] {
    if (node) node->destroy();
  });
  balanceCopies_.push_back({balance, &covered, fades});
  return balance;
}

/// When the dialog closes early, the covered balance is visible again. So the coins fly there, and the copy
/// fades out.
void ShowingWidgetMgr::ReturnToCoveredBalances() {
  std::erase_if(balanceCopies_, [](BalanceCopy& copy) {
    if (!copy.balance || !copy.covered) return true;
    if (IsCovered(*copy.covered)) return false;
    copy.fades.kill();
    copy.covered->OnCoinsArrived();  // call it now, because the flying coins notify only the copy
    if (auto* effects = scenes().first<EffectPanelCtr>())
      effects->Redirect(copy.balance->sign->node().worldPosition(),
                        copy.covered->sign->node().worldPosition());
    Widget& widget = *copy.balance->node().get<Widget>();
    tween(widget, alpha(widget), 0.0f, kFadeSeconds).realTime().then([node = Ref<Node>(&widget.node())] {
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
  FlyIcon(type, id, srcPos, button->worldPosition());
  tween(*widget, uniformScale(*button), 1.0f, 0.2f)
      .from(1.25f)
      .delay(UIShowingWidget::TweenDuration)
      .realTime();
  return true;
}

/// Lets the icon of an item fly to a position. The icon is destroyed when it has arrived.
Node& ShowingWidgetMgr::FlyIcon(int type, int id, Vec3 from, Vec3 to) {
  Node& icon = mustExist(instantiate("Brenn/UI/UIFlyingReward", &node()));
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
  if (!FoundMatch::IsInMatch()) return ShowWidget(type, id, num, FindFreeSlot());
  const auto same = std::ranges::find_if(
      waitingRewards_, [&](auto& reward) { return reward.type == type && reward.id == id; });
  if (same == waitingRewards_.end())
    waitingRewards_.push_back({type, id, num});
  else
    same->num += num;
}

void ShowingWidgetMgr::Update(float) {
  ReturnToCoveredBalances();
  if (waitingRewards_.empty() || FoundMatch::IsInMatch()) return;
  for (const WaitingReward& reward : std::exchange(waitingRewards_, {}))
    ShowWidget(reward.type, reward.id, reward.num);
}

void ShowingWidgetMgr::ShowWidget(int type, int id, int64_t num, size_t slot) {
  const int64_t currNum = OwnedAmount(type, id);
  if (currNum < 0)
    return logLine(LogLevel::Warning, "ShowingWidgetMgr",
                   "the amount of items of type " + std::to_string(type) + " is unknown");
  const Vec3 to = CounterPosition(slot);
  Node& created = mustExist(instantiate("Brenn/UI/UIShowingWidget", &node()));
  mustExist(created.get<UIShowingWidget>()).Show(type, id, num, currNum, to - Vec3(2 * kCounterX, 0, 0), to);
  slots_.resize(std::max(slots_.size(), slot + 1));
  slots_[slot] = &created;
}
