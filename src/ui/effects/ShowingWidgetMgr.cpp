#include "ui/effects/ShowingWidgetMgr.h"

#include <algorithm>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "engine/base/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTweens.h"
#include "ui/SpriteName.h"

namespace {
constexpr float kRoom = 80;  // the counter's middle from the screen's left edge; hidden, as far outside
constexpr float kTop = 167, kPitch = 77;

Vec3 Shown(size_t place) { return {kRoom - UIRoot::screenWidth() / 2, kTop - kPitch * float(place), 0}; }

/// Those that fly in on their own; festival coins show the counter alone.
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

std::string Text(int64_t num) { return "x" + StrUtil::GetNumWithComma(num); }
}  // namespace

void UIShowingWidget::Show(int type, int id, int64_t num, int64_t currNum, Vec3 from, Vec3 to) {
  SpriteName::UpdateUISpriteName(type, id, itemSprite);
  const int64_t prevNum =
      std::max<int64_t>(currNum - num, 0);  // the list of things may come after the dialog
  numLabel->setText(Text(prevNum));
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
    numLabel->setText(Text(now));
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
  const size_t place = FreePlace();
  ShowAnim(type, id, srcPos, place);
  after(
      *this, UIShowingWidget::TweenDuration, [=, this] { ShowWidget(type, id, num, place); }, true);
  return true;
}

void ShowingWidgetMgr::ShowAnim(int type, int id, Vec3 srcPos, size_t place) {
  Node& icon = *Ref<Node>(instantiate("Brenn/UI/UIFlyingReward", &node()));
  const Ref<Sprite> sprite = icon.get<Sprite>();
  SpriteName::UpdateUISpriteName_B(type, id, sprite);
  icon.setPosition(node().toLocal(srcPos));
  places_.resize(std::max(places_.size(), place + 1));
  places_[place] = &icon;
  tween(*sprite, uniformScale(icon), 0.6f, UIShowingWidget::TweenDuration).realTime();
  tween(*sprite, localPosition(icon), Shown(place), UIShowingWidget::TweenDuration)
      .ease(Ease::QuadIn)
      .realTime()
      .then([node = Ref<Node>(&icon)] {
        if (node) node->destroy();
      });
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
