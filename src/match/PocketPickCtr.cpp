#include "match/PocketPickCtr.h"

#include <cmath>
#include <numbers>

#include "engine/base/Loop.h"
#include "match/table/TableView.h"

void PocketPickCtr::Update(float dt) {
  // Red marks pulse between 0.3 and 1, once a second.
  const float pulse = 0.65f - 0.35f * float(std::cos((clockNow().game - shownSince) * 2 * std::numbers::pi));
  for (auto& mark : tableView->marks) mark.alpha = mark.picked ? 1 : pulse;
}

void PocketPickCtr::ShowAll() {
  shownSince = clockNow().game;
  tableView->marks.fill({.shown = true});
}

void PocketPickCtr::MarkPick(int id) {
  for (int i = 0; i < int(tableView->marks.size()); ++i)
    tableView->marks[size_t(i)] = {.shown = i == id, .picked = i == id};
}

void PocketPickCtr::_Reset() {
  touchDownPickId = -1;
  tableView->marks.fill({});
}

int PocketPickCtr::PickerAt(const Camera& camera, Vec2 point) const {
  constexpr float kRayLength = 1000;  // scene units
  for (const Hit& hit : castRay(camera.rayThrough(point), kRayLength, layerNumber("PocketPick")))
    for (int i = 0; i < int(pickers.size()); ++i)
      if (pickers[size_t(i)].get() == hit.volume.get()) {
        const auto& mark = tableView->marks[size_t(i)];
        return mark.shown && !mark.picked ? i : -1;
      }
  return -1;
}

void PocketPickCtr::CheckPocketPickDown(const Camera& camera, Vec2 point) {
  // A press in the first moment doesn't count. The player may have aimed at something else before the marks
  // appeared, and a call can't be taken back.
  constexpr double kIgnoredTime = 0.3;  // s
  touchDownPickId = clockNow().game - shownSince < kIgnoredTime ? -1 : PickerAt(camera, point);
}

int PocketPickCtr::CheckPocketPickUp(const Camera& camera, Vec2 point) const {
  return touchDownPickId != -1 && PickerAt(camera, point) == touchDownPickId ? touchDownPickId : -1;
}
