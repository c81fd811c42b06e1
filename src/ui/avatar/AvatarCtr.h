#pragma once
#include <functional>
#include <string>

#include "engine/ui/Controls.h"

class PlayerData;

/// Shows a player's avatar: the image and its frame. Layouts contain it as `Brenn/AvatarNode`. Code can add
/// it to a node, too:
///   avatar_ = AvatarCtr::CreateIn(*avatarNode, [this] { OnShowProfile(); });
///   avatar_->UpdateUi(player);
class AvatarCtr : public Component {
 public:
  FIELDS(Component, avatarSprite, frameSprite, goldFrame, texAvatar)
  ACTIONS(Component, OnClicked)

  Ref<Sprite> avatarSprite, frameSprite;
  Ref<Sprite> goldFrame;   ///< shown for players without an avatar frame
  Ref<Picture> texAvatar;  ///< the Facebook image, shown in place of `avatarSprite`
  std::function<void()> OnClick;

  /// Creates an avatar that fills the widget of `avatarNode`.
  static AvatarCtr* CreateIn(Node& avatarNode, std::function<void()> onClick = {});

  /// Sets the avatar image on a sprite, for screens that draw their own frame around it.
  static void SetAvatarImage(Sprite& image, int avatarId);

  void UpdateUi(const PlayerData& player);
  void UpdateUi(int avatarId, int frameId);
  /// Shows the player's Facebook image if the player is linked to Facebook and has chosen no avatar.
  void UpdateUi(const std::string& uid, const std::string& fbId, int avatarId, int frameId,
                bool facebookLinked);
  /// `isEnabled`: false draws the avatar in grey. `clickEnabled`: the player can press the avatar.
  void SetEnabled(bool isEnabled, bool clickEnabled);
  void OnClicked();
  void Create() override;

 private:
  void ShowFrame(int frameId);
  void SetAvatarTex(std::shared_ptr<Texture> texture);
  std::string showingUid_;  ///< player whose Facebook image is shown or being downloaded
};
