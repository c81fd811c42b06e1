#pragma once
#include "engine/ui/Controls.h"
#include "ui/Tabs.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

struct AvatarFrameData;
struct AvatarIconData;

/// An avatar that the player can choose or buy.
class AvatarIconItem : public Component {
 public:
  FIELDS(Component, card, avatar, buy, priceIcon, price, owned, chosen)
  Ref<Sprite> card, priceIcon;
  Ref<AvatarCtr> avatar;
  Ref<Node> buy, owned, chosen;
  Ref<Label> price;
  void UpdateUI(const AvatarIconData& data);
};

/// An avatar frame, around the player's avatar. A locked frame tells how to earn it.
class AvatarFrameItem : public Component {
 public:
  FIELDS(Component, card, face, frame, lock, how, owned, chosen)
  Ref<Sprite> card, face, frame;
  Ref<Node> lock, owned, chosen;
  Ref<Label> how;  ///< how to earn the frame
  void UpdateUI(const AvatarFrameData& data);
};

/// Lets the player choose an avatar and a frame. Beside them is a preview, as other players see it.
class AvatarIconItemDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, tabs, list, mirror, nameLabel, picture, frame)
  Ref<Tabs> tabs;  ///< avatars and frames
  Ref<RowList> list;
  Ref<AvatarCtr> mirror;      ///< the preview
  Ref<Label> nameLabel;       ///< the player's name
  Ref<Label> picture, frame;  ///< names of the chosen avatar and frame

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  void ShowPreview();
  void OnChoose(int id);  ///< uses an avatar, or buys it if the player doesn't have it
  void OnSelect(int id);  ///< uses a frame, if the player has it
};
