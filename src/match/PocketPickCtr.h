#pragma once
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Casts.h"
#include "match/table/TableView.h"

class Camera;

/// The marks over the pockets. All pulse in red while a pocket has to be called. The called pocket has a
/// green mark.
class PocketPickCtr : public Component {
 public:
  FIELDS(Component, tableView, pickers)

  Ref<TableView> tableView;
  std::vector<Ref<SphereVolume>> pickers;  ///< touch areas, by pocket

  void Update(float dt) override;

  void ShowAll();
  void MarkPick(int id);
  void _Reset();

  // ---- the player calls a pocket by a press and a release on its mark
  void CheckPocketPickDown(const Camera& camera, Vec2 point);
  /// Returns the called pocket; -1: none.
  int CheckPocketPickUp(const Camera& camera, Vec2 point) const;
  void CancelPress() { touchDownPickId = -1; }  ///< call when the press turns the 3D view

 private:
  /// Returns the pocket whose mark is at a pixel and can be picked; -1: none.
  int PickerAt(const Camera& camera, Vec2 point) const;

  int touchDownPickId = -1;  // the pocket whose mark was pressed; -1: none
  double shownSince = 0;     // s of game time
};
