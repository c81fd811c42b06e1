#pragma once
#include "engine/ui/Controls.h"
#include "ui/Tabs.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

struct AvatarFrameData;
struct AvatarIconData;

/// A face to wear, or to buy.
class AvatarIconItem : public Component {
 public:
  FIELDS(Component, card, avatar, buy, priceIcon, price, owned, chosen)
  Ref<Sprite> card, priceIcon;
  Ref<AvatarCtr> avatar;
  Ref<Node> buy, owned, chosen;
  Ref<Label> price;
  void UpdateUI(const AvatarIconData& data);
};

/// A frame around the own face. Below a locked one stands how to earn it.
class AvatarFrameItem : public Component {
 public:
  FIELDS(Component, card, face, frame, lock, how, owned, chosen)
  Ref<Sprite> card, face, frame;
  Ref<Node> lock, owned, chosen;
  Ref<Label> how;
  void UpdateUI(const AvatarFrameData& data);
};

/// Faces and frames to choose from; beside them the own picture, as others will see it.
class AvatarIconItemDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, tabs, list, mirror, nameLabel, picture, frame)
  Ref<Tabs> tabs;  ///< faces, frames
  Ref<RowList> list;
  Ref<AvatarCtr> mirror;
  Ref<Label> nameLabel, picture, frame;

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  void ShowMirror();
  void OnChoose(int id);
  void OnSelect(int id);
};
