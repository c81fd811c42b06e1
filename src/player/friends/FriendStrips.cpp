#include "player/friends/FriendStrips.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/tables/play/VsModeData.h"
#include "engine/ui/Panel.h"
#include "ui/SpriteName.h"

namespace {
constexpr int kOverDialogs = 2380, kStrips = 16;      // depth: over all dialogs, below flying rewards
constexpr float kRest = 98, kOutside = 320;           // y of the banner: shown, and hidden above the screen
constexpr float kName = 30, kWords = 5, kLower = 15;  // y of name and text; lower without a room
constexpr float kNoBeside = 92, kNoAlone = 200;  // x of the "no" button: beside the "yes" button, and alone
}  // namespace

void TopBannerDlg::Create() {
  no->onClick.connect(*this, [this] { OnNo(); });
  yes->onClick.connect(*this, [this] { OnYes(); });
}

void TopBannerDlg::Drop(const std::string& words, float seconds) {
  static int latest = 0;
  order_ = ++latest % kStrips;  // in front of the previous banner
  seconds_ = left_ = seconds;
  text->setText(words);
  Appear();
  content->setY(kOutside);
  way_.kill();
  way_ = tween(*this, localPosition(*content), Vec3(0, kRest, 0), 0.4f).ease(Ease::BackOut);
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void TopBannerDlg::HideOut(float duration) {
  seconds_ = 0;
  Recede();
  way_.kill();
  way_ = tween(*this, localPosition(*content), Vec3(0, kOutside, 0), duration).ease(Ease::QuadIn);
  way_.then([this] { HideOver(); });
}

void TopBannerDlg::LateUpdate(float dt) {
  node().get<Panel>()->depth = kOverDialogs + order_;
  if (seconds_ <= 0) return;
  left_ -= dt;
  ring->fillAmount = std::max(left_ / seconds_, 0.0f);
  if (left_ <= 0) OnNo();
}

void TopBannerDlg::ShowRoom(const VsModeData* mode) {
  SetItemVisible(room, mode != nullptr);
  SetItemVisible(yes, mode != nullptr);
  no->node().setX(mode ? kNoBeside : kNoAlone);
  card->title->node().setY(mode ? kName : kName - kLower);
  text->node().setY(mode ? kWords : kWords - kLower);
  if (!mode) return;
  SpriteName::UpdateVsModeSpriteName(mode->m_Id, logo);
  fee->setText("Entry Fee " + StrUtil::GetNumWithComma(mode->m_EntryFee));
}

void FriendAddResultDlgCtr::ShowIn(const PlayerInfo& who, bool isFriend) {
  constexpr float kStays = 4;
  card->Show(who);
  Drop(isFriend ? "is your friend now!" : "refused your request.", kStays);
  ShowRoom(nullptr);
  noText->setText("OK");
}
