#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "ui/drag/DragPanel.h"
#include "ui/drag/SpringCtr.h"

/// An item of a carousel. The items are sorted by id, then by name.
class ScrollItem : public Component {
 public:
  FIELDS(Component, id)
  int id = 0;
  virtual void Init() {}
  virtual void _Reset() {}
};

/// A carousel: a strip of items that follows the finger, then moves one item to the middle. That item is
/// selected. In this class, an "id" is the position of an item in the strip; only `PositionOf` takes a
/// `ScrollItem::id`.
class SimpleScrollDragPanel : public DragPanel {
 public:
  FIELDS(DragPanel, containerTf, itemSize, horizontal, vertical, width, IsItemCenterInCenter,
         IsItemRestrictInCenter)

  Ref<Node> containerTf;  ///< holds the items and moves
  int itemSize = 250;     ///< distance from one item to the next: design units
  bool horizontal = true, vertical = false;
  int width = 800;                     ///< width of the visible part: design units
  bool IsItemCenterInCenter = true;    ///< false: all items are half an item further to the right
  bool IsItemRestrictInCenter = true;  ///< every item can reach the middle

  void Start() override { Init(); }
  void Init();
  /// Moves item `id` to the middle. A higher `strength` moves it faster.
  void Loc(int id, bool isAnimation, float strength = 10);
  /// Snaps to the nearest item.
  void Loc();
  /// Jumps to a position `dst` items away from item `id`, on the side of the selected item. Call before an
  /// animated `Loc(id)`, to make the animation short.
  void Set2LocNear(int id, int dst);

  /// Call after adding an item or changing `itemSize`: arranges all items again and keeps the selected
  /// position.
  void ArrangeItems();
  bool RemoveItem(std::string_view name);  ///< false if the strip does not contain this item
  /// Shows an item, or leaves it out of the strip. The selected position stays the same. Returns false if
  /// there is no such item.
  bool SetItemActive(std::string_view name, bool active);

  int M_CurSelectedId() const { return m_CurSelectedId; }
  int ItemNum() const { return int(m_Items.size()); }
  ScrollItem* GetScrollItem(int loc) const;
  /// Returns the position of the first item with this `ScrollItem::id`; -1 if there is none.
  int PositionOf(int itemId) const;
  int GoodId(int id) const;  ///< the nearest id that exists
  /// Returns how far the strip is scrolled: design units.
  Vec2 GetOffset() const;
  void ResetItems();  ///< calls `_Reset` of all items
  /// Moves an item back to its position in the strip, after something else has moved it.
  void RestoreItemSlotPosition(ScrollItem& item);

 protected:
  virtual void OnFinishedLoc() {}
  /// Converts pixels to design units of this panel, which is scaled down on narrow screens. So the strip
  /// stays under the finger on every screen.
  Vec2 ToDesignUnits(Vec2 pixels) const;
  void _TouchDown() override;
  void _TouchUp() override;
  void _Drag(Vec2 delta) override;
  void _Fling() override;
  void _FlingEnd() override { Loc(); }

 private:
  bool ResetItemsPosition();  ///< false if the strip has no items
  float ItemX(int id) const;  ///< position of the item in the strip
  /// Returns the position of the strip at which the item is in the middle, or as close as possible.
  Vec3 StripPositionFor(int id) const;
  float ClampOffset(float offset) const;
  void MoveBy(Vec2 designUnits);
  ScrollItem* FindItemIncludingInactive(std::string_view name) const;

  std::vector<Ref<ScrollItem>> m_Items;
  std::set<std::string, std::less<>> m_HiddenItemNames;
  float m_Min = 0, m_Max = 0;  // limits for the position of the strip
  int m_CenterId = 0, m_CurSelectedId = 0;
  bool m_IsInited = false;
  bool m_WasDragged = false;  ///< the last press has dragged the strip
};
