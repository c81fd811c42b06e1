#include "match/MatchDisplay.h"

#include <algorithm>
#include <cmath>

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "match/PlaySceneCtr.h"

using pool::PoolBall;
using pool::PoolRule;

namespace {
/// Returns the brightness of the ring under a ball that may be played. The ring pulses twice, and is then
/// dark for 3 s. `time`: seconds since the ball was lit.
float GlowAt(double time) {
  constexpr float kMaxGlow = 0.4f;
  constexpr float kBrighten = 0.5f, kFade = 1, kPulse = kBrighten + kFade, kDark = 3;  // s
  const float sinceFirstPulse = float(std::fmod(time, 2 * kPulse + kDark));
  if (sinceFirstPulse >= 2 * kPulse) return 0;
  const float sincePulse = std::fmod(sinceFirstPulse, kPulse);
  if (sincePulse < kBrighten) return kMaxGlow * applyEase(Ease::SineIn, sincePulse / kBrighten);
  return kMaxGlow * (1 - applyEase(Ease::SineIn, (sincePulse - kBrighten) / kFade));
}
}  // namespace

void MatchDisplay::ResetBalls() {
  litBalls = 0;
  if (match.tableView) match.tableView->balls.fill({});
  ShowBalls();
}

void MatchDisplay::LightBalls(unsigned balls) {
  litBalls = balls;
  litSince = clockNow().game;
}

// ---- the 3D view

void MatchDisplay::StartAim() {
  if (!match.playSceneCtr) return;
  match.playSceneCtr->camera3D->dynamicFollow = false;
  if (lastAimPitch == 0 && !match.IsLocalPlayerTurn()) lastAimPitch = GoalPitch();
  constexpr float kComputerPitch = 50;  // degrees: the view is from high up while the computer thinks
  if (match.IsComputerTurn()) return ChangePitch(kComputerPitch, /*seconds=*/0.4f);
  StopPitchChange();  // in an online opponent's turn, the opponent moves the view
  if (lastAimPitch > 0 && match.IsLocalPlayerTurn()) ChangePitch(lastAimPitch, /*seconds=*/1);
}

void MatchDisplay::StartRunning() {
  followPoint = match.CueBall();
  if (!match.playSceneCtr) return;
  CameraSF& orbit = *match.playSceneCtr->camera3D;
  orbit.dynamicFollow = true;
  if (match.IsLocalPlayerTurn()) lastAimPitch = GoalPitch();
}

void MatchDisplay::ChangePitch(float pitch, float seconds) {
  CameraSF& orbit = *match.playSceneCtr->camera3D;
  pitchTween.kill();
  if (orbit.IdealPitch() == pitch) return;
  goalPitch = pitch;
  pitchTween = tween(match, orbit.IdealPitch(), pitch, seconds, [camera = Ref<CameraSF>(&orbit)](float now) {
                 if (camera) camera->IdealPitch(now);
               }).ease(Ease::SineIn);
}

void MatchDisplay::StopPitchChange() { pitchTween.kill(); }
float MatchDisplay::GoalPitch() const {
  return pitchTween.playing() ? goalPitch : match.playSceneCtr->camera3D->IdealPitch();
}

void MatchDisplay::MoveView(float dt) {
  CameraSF* orbit = match.OrbitCamera();
  if (!orbit) return;
  // The view doesn't follow a ball that the player moves: the ball would run away from a resting finger.
  const bool isPlayerMovingBall = match.tableTouch.isCarryingBall && match.CanResponsePlayUIEvent();
  if (!isPlayerMovingBall) orbit->target = match.IsRunningState() ? followPoint : match.CueBall();
  // While balls run, the last tilt is kept. Otherwise the view would jump after a shot with a raised cue.
  if (!match.IsRunningState()) orbit->cueTilt = match.aim.shown ? match.aim.Tilt() : 0;
  Vec3 buffer[pool::PoolTable::kMaxBalls];
  orbit->Apply(dt, WatchedPositions(buffer));
}

void MatchDisplay::FollowBalls(float dt) {
  // The target is the middle of all running balls. Balls that are close together count as one.
  constexpr size_t kMaxGroups = 6;
  constexpr float kGroupDistance = 400;  // mm
  const PoolBall* groups[kMaxGroups];    // a ball of each group
  size_t count = 0;
  Vec3 middle{0};
  for (const PoolBall& ball : match.M_PoolTable().balls) {
    const auto isNear = [&](const PoolBall* other) {
      const float dx = ball.x - other->x, dy = ball.y - other->y;
      return dx * dx + dy * dy < kGroupDistance * kGroupDistance;
    };
    if (count == kMaxGroups || !ball.IsMoving() || std::any_of(groups, groups + count, isNear)) continue;
    groups[count++] = &ball;
    middle += TableView::ballPosition(ball);
  }
  const Vec3 wanted = count ? middle / float(count) : match.CueBall();
  followPoint += (wanted - followPoint) * std::min(dt, 1.0f);
}

std::span<const Vec3> MatchDisplay::WatchedPositions(std::span<Vec3> buffer) const {
  if (!match.IsRunningState()) return {};
  constexpr float kPredictedTime = 0.3f;  // s
  // In the simulation, lengths are mm, and x is along the table. In the scene, lengths are cm, and z is along
  // the table.
  constexpr float kMmToCm = 0.1f;
  constexpr float kMaxX = PoolRule::insideTableCorners.top / 10;
  constexpr float kMaxZ = PoolRule::insideTableCorners.right / 10;
  size_t count = 0;
  const bool hasHitBall = match.GameRoundState().firsthit >= 0;
  const int targetBall = hasHitBall ? -1 : match.aim.targetBall;
  for (const PoolBall& ball : match.M_PoolTable().balls) {
    const bool isWatched = ball.id == 0 || ball.id == targetBall || ball.IsMoving();
    if (!isWatched || !ball.visible || count == buffer.size()) continue;
    const Vec3 predicted =
        TableView::ballPosition(ball) + Vec3(ball.vy, 0, ball.vx) * (kMmToCm * kPredictedTime);
    buffer[count++] = {std::clamp(predicted.x, -kMaxX, kMaxX), predicted.y,
                       std::clamp(predicted.z, -kMaxZ, kMaxZ)};
  }
  // With few balls, there is room for more of the table. So the view also shows a point near the middle,
  // which is the origin.
  if (count > 0 && count <= 3) buffer[count++] = buffer[0] * 0.25f;
  return buffer.first(count);
}

// ---- the table

void MatchDisplay::ShowBalls() {
  if (match.ballMoveBox)  // just above the cloth
    match.ballMoveBox->setPosition(match.CueBall() - Vec3(0, TableView::kBallRadius - 0.1f, 0));
  if (!match.tableView) return;
  TableView& view = *match.tableView;
  pool::PoolTable& table = match.M_PoolTable();
  const float glow = litBalls ? GlowAt(clockNow().game - litSince) : 0;
  for (size_t i = 0; i < view.balls.size(); ++i) {
    auto& ballView = view.balls[i];
    const PoolBall* ball = i < table.balls.size() ? &table.balls[i] : nullptr;
    ballView.shown = ball && ball->visible && !ball->isEndFallInHole;
    if (!ballView.shown) continue;
    ballView.position = TableView::ballPosition(*ball);
    // The scene's axes x, y, z are y, z, x in the simulation.
    ballView.rotation = Quat(ball->quat.w, ball->quat.y, ball->quat.z, ball->quat.x);
    ballView.glow = litBalls >> i & 1 ? glow : 0;
  }
  constexpr float kFlashTime = 0.7f;  // s
  for (float& flash : view.pocketFlashes) flash = std::max(flash - clockNow().dt / kFlashTime, 0.0f);
  if (table.balls.empty()) return;

  const GameData& data = GameData::Instance();
  const CameraSF* orbit = match.OrbitCamera();
  const bool showsBallPaths = match.IsNet() || !data.settingData.DisableGuideLineInOffline;
  const int cue = match.CueId(match.IsSelfTurn()), level = match.CueLevel(match.IsSelfTurn());
  match.aim.ShowGuide(table, view, showsBallPaths, data.poolData.GetCueAimLength(cue, level));
  match.aim.ShowCue(view, cue, /*in2D=*/!orbit);
  // The butt may rise faster than the camera. Then the camera would be inside the cue.
  if (orbit && match.aim.IsNear(orbit->lens->node().worldPosition())) view.cue.shown = false;
}
