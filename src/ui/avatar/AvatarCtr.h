#pragma once
#include <functional>
#include <string>

#include "engine/ui/Controls.h"

class PlayerData;

/// A player's face: picture and frame. Every row, screen and dialog that shows one has its own view, made
/// once:
///   avatar_ = AvatarCtr::Place(*avatarNode, [this] { OnShowProfile(); });
///   avatar_->UpdateUi(player);
class AvatarCtr : public Component {
 public:
  FIELDS(Component, avatarSprite, frameSprite, goldFrame, texAvatar)
  ACTIONS(Component, OnClicked)

  Ref<Sprite> avatarSprite, frameSprite;
  Ref<Sprite> goldFrame;   ///< for players without a frame of their own
  Ref<Picture> texAvatar;  ///< from outside, in place of the picture
  std::function<void()> OnClick;

  /// A new view that fills the widget of `avatarNode`.
  static AvatarCtr* Place(Node& avatarNode, std::function<void()> onClick = {});

  /// The picture alone, where something else frames it.
  static void SetFace(Sprite& picture, int avatarId);

  void UpdateUi(const PlayerData& player);
  void UpdateUi(int avatarId, int frameId);
  /// Who is linked to Facebook and has chosen no picture is shown with the one from there.
  void UpdateUi(const std::string& uid, const std::string& fbId, int avatarId, int frameId,
                bool facebookLinked);
  /// Drawn in greys or not, and whether it can be pressed.
  void SetEnabled(bool isEnabled, bool clickEnabled);
  void OnClicked();
  void Create() override;

 private:
  void ShowFrame(int frameId);
  void SetAvatarTex(std::shared_ptr<Texture> texture);
  std::string showingUid_;  ///< whose picture from outside is shown or on its way
};
