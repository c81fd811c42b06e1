#include "match/LessonTable.h"

#include <glm/geometric.hpp>

#include "match/PlaySceneCtr.h"
#include "pool/TutorialRule.h"

namespace {
// The target ball is always ball 1 of the table. These numbers only change how it looks.
constexpr int kYellow = 1, kRed = 11;
}  // namespace

void LessonTable::OnTutorial_3DStart() {
  ReleaseAim();
  match.display.StopPitchChange();  // the view may still be moving from the last match
  if (match.tableView) match.tableView->balls[1].number = kYellow;
}

void LessonTable::OnTutorial_2DStart() {
  match.playSceneCtr->StartGame();
  match.tableView->balls[1].number = kRed;
  if (const auto* rule = dynamic_cast<const pool::TutorialRule*>(match.M_PoolRule()))
    rule->SetPosAtPocket(match.M_PoolTable().balls[1], /*id=*/1);  // the id has no effect
  ReleaseAim();
}

bool LessonTable::IsAimTutoiralTargetBall() const { return match.aim.targetBall == 1; }

int LessonTable::GetCueAndTargetPanelRelation() const {
  const Vec3 to = TableView::ballPosition(match.M_PoolTable().balls[1]) - match.CueBall();
  // The direction at `angle - 90` points to the left of the aim line.
  return glm::dot(to, CueAim::Direction(match.aim.angle - 90)) > 0 ? 0 : 1;
}

void LessonTable::CheckLockCue() {
  if (!match.IsTutorial() || !match.IsWaittingState() ||
      (!isTutorialAimTargeted && !IsAimTutoiralTargetBall()))
    return;
  isTutorialAimTargeted = true;
  match.PointCue(CueAim::AngleOf(TableView::ballPosition(match.M_PoolTable().balls[1]) - match.CueBall()));
}
