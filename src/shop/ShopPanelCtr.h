#pragma once
#include "engine/ui/Label.h"
#include "shop/boxes/CueBoxes.h"
#include "shop/cues/CueGroupCtr.h"
#include "shop/tables/TableGroupCtr.h"
#include "ui/panel/SlideScreen.h"

/// The departments of the shop, and how much of each is the player's.
class ShopGroupCategoryCtr : public Component {
 public:
  FIELDS(Component, cues, tables, boxes, offers)
  Ref<Button> cues, tables, boxes, offers;
  void UpdateUI();
  void Update(float dt) override;

 private:
  void UpdateUI_Offers();
  float second_ = 0;
};

/// The shop, over the menu or over a match. In the menu it opens on its departments, and a department's cross
/// leads back to them; in a match there are only the cues.
class ShopPanelCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, title, categories, cues, tables, boxes)
  Ref<Label> title;
  Ref<ShopGroupCategoryCtr> categories;
  Ref<CueGroupCtr> cues;
  Ref<TableGroupCtr> tables;
  Ref<ItemGroupCtr> boxes;

  /// Not while another screen still slides in.
  static void Open(bool showCue = false);
  static void ShowPack();  ///< as it was left

  using SlideScreen::ShowIn;
  void ShowIn(float duration, bool showCue);
  void Create() override;
  void Refresh() override;
  void OnClose() override;

 protected:
  void Init() override;

 private:
  void OnCategory();
  void OnCue();
  void OnTable();
  void OnItem();
  using Department = void (ShopPanelCtr::*)();
  void Turn(Department department, const Component& view, const char* name);
  Department department_ = &ShopPanelCtr::OnCategory;
};
