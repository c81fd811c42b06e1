#include "player/friends/TopBannerDlg.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/tables/play/VsModeData.h"
#include "engine/ui/Panel.h"
#include "ui/SpriteName.h"

namespace {
// Panel depths: over all dialogs, below flying rewards. Each banner is one depth above the previous banner.
// After `kDepthCount` banners, the depths start again.
constexpr int kDepthOverDialogs = 2380, kDepthCount = 16;
// Positions in design units
constexpr float kShownY = 98, kHiddenY = 320;  // of the banner; hidden above the screen
constexpr float kNameY = 30, kTextY = 5;
constexpr float kShiftWithoutRoom = 15;  // moves name and text down when the banner shows no room
constexpr float kNoButtonX = 92, kLoneNoButtonX = 200;  // x of the button "no": beside "yes", and alone
}  // namespace

void TopBannerDlg::Create() {
  no->onClick.connect(*this, [this] { OnNo(); });
  yes->onClick.connect(*this, [this] { OnYes(); });
}

void TopBannerDlg::ShowBanner(const std::string& message, float seconds) {
  static int bannerCount = 0;  // since the game started
  depthInBanners_ = ++bannerCount % kDepthCount;
  duration_ = timeLeft_ = seconds;
  text->setText(message);
  Appear();
  content->setY(kHiddenY);
  slide_.kill();
  slide_ = tween(*this, localPosition(*content), Vec3(0, kShownY, 0), 0.4f).ease(Ease::BackOut);
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void TopBannerDlg::HideOut(float duration) {
  duration_ = 0;
  ReleaseTouches();
  slide_.kill();
  slide_ = tween(*this, localPosition(*content), Vec3(0, kHiddenY, 0), duration).ease(Ease::QuadIn);
  slide_.then([this] { HideOver(); });
}

void TopBannerDlg::LateUpdate(float dt) {
  node().get<Panel>()->depth = kDepthOverDialogs + depthInBanners_;
  if (duration_ <= 0) return;
  timeLeft_ -= dt;
  ring->fillAmount = std::max(timeLeft_ / duration_, 0.0f);
  if (timeLeft_ <= 0) OnNo();
}

void TopBannerDlg::ShowRoom(const VsModeData* mode) {
  SetItemVisible(room, mode != nullptr);
  SetItemVisible(yes, mode != nullptr);
  no->node().setX(mode ? kNoButtonX : kLoneNoButtonX);
  card->title->node().setY(mode ? kNameY : kNameY - kShiftWithoutRoom);
  text->node().setY(mode ? kTextY : kTextY - kShiftWithoutRoom);
  if (!mode) return;
  SpriteName::UpdateVsModeSpriteName(mode->m_Id, logo);
  fee->setText("Entry Fee " + StrUtil::GetNumWithComma(mode->m_EntryFee));
}

void FriendAddResultDlgCtr::ShowIn(const PlayerInfo& player, bool hasAccepted) {
  constexpr float kShownSeconds = 4;
  card->Show(player);  // the text continues after the player's name
  ShowBanner(hasAccepted ? "is your friend now!" : "refused your request.", kShownSeconds);
  ShowRoom(nullptr);
  noText->setText("OK");
}
