/*
 * Builds an avatar from an image and a frame. The image is either a sprite chosen by its id or a
 * Facebook image from AvatarMgr; the sprite stays visible until that image arrives. `showingUid_`
 * links an arriving image to the player who is shown now.
 */
#include "ui/avatar/AvatarCtr.h"

#include "core/values/Var.h"
#include "data/records/PlayerData.h"
#include "engine/scene/Scenes.h"
#include "ui/SpriteName.h"
#include "ui/avatar/AvatarMgr.h"

AvatarCtr* AvatarCtr::CreateIn(Node& avatarNode, std::function<void()> onClick) {
  Node& created = mustExist(instantiate("Brenn/AvatarNode", &avatarNode));
  AvatarCtr& avatar = mustExist(created.get<AvatarCtr>());
  const Widget *area = avatarNode.get<Widget>(), *view = created.get<Widget>();
  // Only the widths count: an area of 60 and a view of 120 give the scale 0.5.
  if (area && view && area->size.x > 0) created.setScale(area->size.x / view->size.x);
  avatar.OnClick = std::move(onClick);
  avatar.SetEnabled(/*isEnabled=*/true, /*clickEnabled=*/bool(avatar.OnClick));
  return &avatar;
}

void AvatarCtr::Create() { frameSprite->setEnabled(false); }

void AvatarCtr::UpdateUi(const PlayerData& player) {
  UpdateUi(player.id, player.faceBookId, player.avatar_id, player.AvatarFrameId,
           player.other_data.linkFacebookState);
}

void AvatarCtr::UpdateUi(const std::string& uid, const std::string& fbId, int avatarId, int frameId,
                         bool facebookLinked) {
  constexpr int kNoneChosen = 0;
  const bool usesFacebookImage = facebookLinked && avatarId == kNoneChosen;
  // The right image is already there, so only the frame can have changed. Loading it again would
  // show the sprite for a moment.
  if (usesFacebookImage && showingUid_ == uid && texAvatar->texture) return ShowFrame(frameId);
  // Must run before `showingUid_` is set, because this overload clears it.
  UpdateUi(avatarId, frameId);
  if (!usesFacebookImage) return;
  showingUid_ = uid;
  AvatarMgr::Instance().DownloadAvatar(uid, fbId, *this, [this, uid](std::shared_ptr<Texture> image) {
    // The avatar may show another player by the time the download ends. For a cached image this
    // runs at once, so `showingUid_` must already be set.
    if (showingUid_ == uid) SetAvatarTex(std::move(image));
  });
}

void AvatarCtr::SetAvatarTex(std::shared_ptr<Texture> texture) {
  // Null brings the sprite back, also after a failed download.
  avatarSprite->setEnabled(!texture);
  texAvatar->texture = std::move(texture);
}

void AvatarCtr::SetAvatarImage(Sprite& image, int avatarId) {
  SpriteName::UpdateUISpriteName(Var::ITEM_TYPE_ICON, avatarId, &image);
  constexpr int kDefaultAvatar = 0;  // replaces an avatar that this version of the game doesn't have
  if (!image.hasArt()) SpriteName::UpdateUISpriteName(Var::ITEM_TYPE_ICON, kDefaultAvatar, &image);
}

void AvatarCtr::UpdateUi(int avatarId, int frameId) {
  showingUid_.clear();
  SetAvatarTex(nullptr);
  SetAvatarImage(*avatarSprite, avatarId);
  ShowFrame(frameId);
}

void AvatarCtr::ShowFrame(int frameId) {
  constexpr int kNoFrame = 0;
  if (frameId != kNoFrame) frameSprite->setSprite(SpriteName::AVATAR_FRAME_ICON + std::to_string(frameId));
  // A frame without art falls back to the gold frame.
  const bool hasFrame = frameId != kNoFrame && frameSprite->hasArt();
  // Disables the sprites, not their nodes: `ShowAsInLayout` would activate both nodes again.
  frameSprite->setEnabled(hasFrame);
  goldFrame->setEnabled(!hasFrame);
}

void AvatarCtr::SetEnabled(bool isEnabled, bool clickEnabled) {
  if (Widget* area = node().get<Widget>()) area->touch = clickEnabled;
  avatarSprite->setGrey(!isEnabled);
  texAvatar->setGrey(!isEnabled);
  frameSprite->setGrey(!isEnabled);
  goldFrame->setGrey(!isEnabled);
}

void AvatarCtr::OnClicked() {
  if (OnClick) OnClick();
}
