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
/// dark for 3 s.
float GlowAt(double time) {
  constexpr float kMost = 0.4f;
  const float t = float(std::fmod(time, 6)), beat = t < 3 ? std::fmod(t, 1.5f) : 1.5f;
  if (beat < 0.5f) return kMost * applyEase(Ease::SineIn, beat / 0.5f);
  return kMost * (1 - applyEase(Ease::SineIn, std::min(beat - 0.5f, 1.0f)));
}
}  // namespace

void MatchDisplay::Rack() {
  lit = 0;
  if (match.tableView) match.tableView->balls.fill({});
  ShowBalls();
}

void MatchDisplay::Light(unsigned balls) {
  lit = balls;
  litSince = clockNow().game;
}

// ---- the 3D view

void MatchDisplay::StartAim() {
  if (!match.playSceneCtr) return;
  match.playSceneCtr->camera3D->dynamicFollow = false;
  if (aimPitch == 0 && !match.IsOwnTurn()) aimPitch = Pitch();
  if (match.IsComputerTurn()) return LookFrom(50, 0.4f);  // from higher up, while the computer thinks
  HoldView();                                             // an online opponent moves the view from now on
  if (aimPitch > 0 && match.IsOwnTurn()) LookFrom(aimPitch, 1);
}

void MatchDisplay::StartRunning() {
  followPoint = match.CueBall();
  if (!match.playSceneCtr) return;
  CameraSF& orbit = *match.playSceneCtr->camera3D;
  orbit.dynamicFollow = true;
  if (match.IsOwnTurn()) aimPitch = Pitch();
}

void MatchDisplay::LookFrom(float pitch, float seconds) {
  CameraSF& orbit = *match.playSceneCtr->camera3D;
  pitchTween.kill();
  if (orbit.IdealPitch() == pitch) return;
  pitchGoal = pitch;
  pitchTween = tween(match, orbit.IdealPitch(), pitch, seconds, [camera = Ref<CameraSF>(&orbit)](float now) {
                 if (camera) camera->IdealPitch(now);
               }).ease(Ease::SineIn);
}

void MatchDisplay::HoldView() { pitchTween.kill(); }
float MatchDisplay::Pitch() const {
  return pitchTween.playing() ? pitchGoal : match.playSceneCtr->camera3D->IdealPitch();
}

void MatchDisplay::MoveView(float dt) {
  CameraSF* orbit = match.Orbit();
  if (!orbit) return;
  // The view doesn't follow a ball that the player moves: the ball would run away from a resting finger.
  const bool held = match.tableTouch.isCarryingBall && match.CanResponsePlayUIEvent();
  if (!held) orbit->target = match.IsRunningState() ? followPoint : match.CueBall();
  // While balls run, the last tilt is kept. Otherwise the view would jump after a shot with a raised cue.
  if (!match.IsRunningState()) orbit->cueTilt = match.aim.shown ? match.aim.Tilt() : 0;
  Vec3 places[pool::PoolTable::kMaxBalls];
  orbit->Apply(dt, WatchedPlaces(places));
}

void MatchDisplay::FollowBalls(float dt) {
  // The target is the middle of all running balls. Balls that are close together count as one.
  constexpr size_t kMost = 6;
  constexpr float kApart = 400;  // mm
  const PoolBall* seen[kMost];
  size_t count = 0;
  Vec3 middle{0};
  for (const PoolBall& ball : match.M_PoolTable().balls) {
    const auto near = [&](const PoolBall* other) {
      const float dx = ball.x - other->x, dy = ball.y - other->y;
      return dx * dx + dy * dy < kApart * kApart;
    };
    if (count == kMost || !ball.IsMoving() || std::any_of(seen, seen + count, near)) continue;
    seen[count++] = &ball;
    middle += TableView::place(ball);
  }
  const Vec3 wanted = count ? middle / float(count) : match.CueBall();
  followPoint += (wanted - followPoint) * std::min(dt, 1.0f);
}

std::span<const Vec3> MatchDisplay::WatchedPlaces(std::span<Vec3> places) const {
  if (!match.IsRunningState()) return {};
  constexpr float kAhead = 0.3f;  // s
  constexpr float kX = PoolRule::insideTableCorners.top / 10, kZ = PoolRule::insideTableCorners.right / 10;
  size_t count = 0;
  const int aimedAt = match.GameRoundState().firsthit < 0 ? match.aim.targetBall : -1;  // until it is hit
  for (const PoolBall& ball : match.M_PoolTable().balls) {
    const bool counts = ball.id == 0 || ball.id == aimedAt || ball.IsMoving();
    if (!counts || !ball.visible || count == places.size()) continue;
    const Vec3 soon = TableView::place(ball) + Vec3(ball.vy, 0, ball.vx) * (0.1f * kAhead);
    places[count++] = {std::clamp(soon.x, -kX, kX), soon.y, std::clamp(soon.z, -kZ, kZ)};
  }
  // With few balls, the view has room for another point, nearer to the middle of the table.
  if (count > 0 && count <= 3) places[count++] = places[0] * 0.25f;
  return places.first(count);
}

// ---- the table

void MatchDisplay::ShowBalls() {
  if (match.ballMoveBox)
    match.ballMoveBox->setPosition(match.CueBall() - Vec3(0, TableView::kBallRadius - 0.1f, 0));
  if (!match.tableView) return;
  TableView& view = *match.tableView;
  pool::PoolTable& table = match.M_PoolTable();
  const float glow = lit ? GlowAt(clockNow().game - litSince) : 0;
  for (size_t i = 0; i < view.balls.size(); ++i) {
    auto& shown = view.balls[i];
    const PoolBall* ball = i < table.balls.size() ? &table.balls[i] : nullptr;
    shown.shown = ball && ball->visible && !ball->isEndFallInHole;
    if (!shown.shown) continue;
    shown.at = TableView::place(*ball);
    shown.turn = Quat(ball->quat.w, ball->quat.y, ball->quat.z, ball->quat.x);
    shown.glow = lit >> i & 1 ? glow : 0;
  }
  constexpr float kGlint = 0.7f;  // s
  for (float& glint : view.glints) glint = std::max(glint - clockNow().dt / kGlint, 0.0f);
  if (table.balls.empty()) return;

  const GameData& data = GameData::Instance();
  const CameraSF* orbit = match.Orbit();
  const bool lines = match.IsNet() || !data.settingData.DisableGuideLineInOffline;
  const int cue = match.CueId(match.IsSelfTurn()), level = match.CueLevel(match.IsSelfTurn());
  match.aim.ShowGuide(table, view, lines, data.poolData.GetCueAimLength(cue, level));
  match.aim.ShowCue(view, cue, !orbit);
  // The butt may rise faster than the camera. Then the camera would be inside the cue.
  if (orbit && match.aim.IsNear(orbit->lens->node().worldPosition())) view.cue.shown = false;
}
