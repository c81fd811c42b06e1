#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "ui/drag/DragPanel.h"
#include "ui/drag/SpringCtr.h"

/// An item of a carousel; items stand in order of id, then of name.
class ScrollItem : public Component {
 public:
  FIELDS(Component, id)
  int id = 0;
  virtual void Init() {}
  virtual void _Reset() {}
};

/// A strip of items that follows the finger and snaps to one of them. Items are addressed by position; the
/// one in the middle is selected.
class SimpleScrollDragPanel : public DragPanel {
 public:
  FIELDS(DragPanel, containerTf, itemSize, horizontal, vertical, width, IsItemCenterInCenter,
         IsItemRestrictInCenter)

  Ref<Node> containerTf;  ///< holds the items and moves
  int itemSize = 250;     ///< pitch, design units
  bool horizontal = true, vertical = false;
  int width = 800;                     ///< the visible part
  bool IsItemCenterInCenter = true;    ///< else half a pitch to the right
  bool IsItemRestrictInCenter = true;  ///< every item can reach the middle

  void Start() override { Init(); }
  void Init();
  /// Brings item `id` to the middle.
  void Loc(int id, bool isAnimation, float strength = 10);
  /// Snaps to the nearest item.
  void Loc();
  /// Jumps to `dst` items beside item `id`, on the side it comes from, ready for an animated `Loc(id)`.
  void Set2LocNear(int id, int dst);

  /// An item was added: lays them out anew, and stays where it is.
  void ItemsChanged();
  bool RemoveItem(std::string_view name);
  /// Shows or leaves out an item; the selection stays where it was.
  bool SetItemActive(std::string_view name, bool active);

  int M_CurSelectedId() const { return m_CurSelectedId; }
  int ItemNum() const { return int(m_Items.size()); }
  ScrollItem* GetScrollItem(int loc) const;
  /// Position of the first item with this id; -1 when there is none.
  int PositionOf(int itemId) const;
  int GoodId(int id) const;
  /// How far the strip has moved from its place.
  Vec2 GetOffset() const;
  void ResetItems();
  /// Puts an item back into its place in the strip, after something else has moved it.
  void RestoreItemSlotPosition(ScrollItem& item);

 protected:
  virtual void OnFinishedLoc() {}
  /// Pixels of the surface to design units: the strip stays under the finger on every screen.
  Vec2 ToDesign(Vec2 pixels) const;  ///< the panel's own units, which narrow screens shrink
  void _TouchDown() override;
  void _TouchUp() override;
  void _Drag(Vec2 delta) override;
  void _Fling() override;
  void _FlingEnd() override { Loc(); }

 private:
  bool ResetItemsPosition();
  float SlotOf(int id) const;
  Vec3 PlaceFor(int id) const;
  void MoveBy(Vec2 designUnits);
  ScrollItem* FindItemIncludingInactive(std::string_view name) const;

  std::vector<Ref<ScrollItem>> m_Items;
  std::set<std::string, std::less<>> m_HiddenItemNames;
  float m_Min = 0, m_Max = 0;
  int m_CenterId = 0, m_CurSelectedId = 0;
  bool m_IsInited = false;
  bool m_IsFlung = false;  ///< the last finger has set it in motion
};
