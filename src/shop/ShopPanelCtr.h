#pragma once
#include "engine/ui/Label.h"
#include "shop/boxes/CueBoxes.h"
#include "shop/cues/CueGroupCtr.h"
#include "shop/tables/TableGroupCtr.h"
#include "ui/panel/SlideScreen.h"

/// The first page of the shop: its departments, and how many of their items the player has.
class ShopGroupCategoryCtr : public Component {
 public:
  FIELDS(Component, cues, tables, boxes, offers)
  Ref<Button> cues, tables, boxes, offers;
  void UpdateUI();
  void Update(float dt) override;

 private:
  void UpdateUI_Offers();
  float secondsSinceUpdate_ = 0;  ///< since `Update` last called `UpdateUI_Offers`
};

/// The shop, opened from the menu or during a match. In the menu, the close button of a department leads back
/// to the page of departments. During a match there are only the cues.
class ShopPanelCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, title, categories, cues, tables, boxes)
  Ref<Label> title;
  Ref<ShopGroupCategoryCtr> categories;
  Ref<CueGroupCtr> cues;
  Ref<TableGroupCtr> tables;
  Ref<ItemGroupCtr> boxes;

  /// Opens the page of departments or, if `showCue` is true, the cues. Does nothing while another screen is
  /// still sliding in.
  static void Open(bool showCue = false);
  static void ShowPack();  ///< as `Open`, but opens the department that was open last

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
  void OnItem();  ///< shows the boxes
  using Department = void (ShopPanelCtr::*)();
  void ShowDepartment(Department department, const Component& view, const char* name);
  Department department_ = &ShopPanelCtr::OnCategory;  ///< the function that shows the open department
};
