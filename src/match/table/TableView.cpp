#include "match/table/TableView.h"

#include <glm/gtc/quaternion.hpp>

struct TableView::Parts {};

TableView::TableView() = default;
TableView::~TableView() = default;

Vec2 TableView::pocket(int id) {
  constexpr float kX[] = {53.03f, 53.78f, 53.03f}, kZ[] = {-102.56f, 0, 102.56f};
  return id < 3 ? Vec2(kX[id], kZ[id]) : Vec2(-kX[5 - id], kZ[5 - id]);
}

void TableView::Cue::pointAt(Vec3 ball, float aim, float tilt, float gap) {
  turn = fromEuler({tilt, aim, 0});
  at = ball - turn * Vec3(0, 0, 72.5f + gap);
}

void TableView::Draw(const Camera&) {}
