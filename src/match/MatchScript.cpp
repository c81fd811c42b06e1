#include "match/MatchScript.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>

#include "core/log/Debuger.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/ProtoHelper.h"
#include "data/match/RunningData.h"
#include "data/match/Verify.h"
#include "data/match/VerifyTest.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/base/Loop.h"
#include "engine/base/Random.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Hand.h"
#include "engine/play/Script.h"
#include "engine/play/Shown.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"
#include "match/BestShot.h"
#include "match/PlaySceneCtr.h"
#include "match/online/OnlineMatch.h"
#include "net/NetMgr.h"
#include "pool/PoolAI8Ball.h"
#include "pool/PoolAI9Ball.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
using Call = Script::Call;
using Result = Script::Result;

Result failed(Call& call, const char* why) {
  call.error = why;
  return Result::Failed;
}

/// Plays for the player at this device. Chooses the shots like the computer opponent, and plays them with a
/// finger on the screen.
class ScriptPlayer : public pool::PoolAIHost {
 public:
  /// `wins`: uses BestShot, and makes the computer opponent's shots very weak. `loses`: pots the 8 as soon as
  /// possible after the break, which loses the match.
  ScriptPlayer(PlaySceneCtr& scene, bool wins, bool loses)
      : scene_(scene), match_(*scene.poolCtr), wins_(wins), loses_(loses) {
    constexpr float kSoftHit = 600;  // mm/s
    if (wins) match_.Computer().SetAILv(/*isNetVs=*/true, /*playerLv=*/0, kSoftHit, /*aiLv=*/0);
    auto& table = match_.M_PoolTable();
    if (GameData::Instance().poolData.Is9BallMode())
      ai_ = std::make_unique<pool::PoolAI9Ball>(table, *this);
    else
      ai_ = std::make_unique<pool::PoolAI8Ball>(table, *this);
    ai_->difficulty = 4;  // makes no errors
    ai_->random = pool::PoolRandom(uint64_t(randomNumbers().range(0, 1 << 30)));
  }
  ~ScriptPlayer() override { Lift(); }

  /// Call each step.
  void Step() {
    if (!match_.CanResponsePlayUIEvent()) {
      hasShotDespiteTakeBack_ |= phase_ == Phase::Pull && takesPullBack_ && match_.IsRunningState();
      Lift();
      return StartPhase(Phase::Look);
    }
    ++steps_;
    switch (phase_) {
      case Phase::Look:
        if (steps_ >= kLookSteps) Think();
        return;
      case Phase::CallPocket:
        return CallPocket();
      case Phase::Place:
        return PlaceBall();
      case Phase::Point:
        return PointRoughly();
      case Phase::Correct:
        return CorrectAim();
      case Phase::Pull:
        return PullAndShoot();
    }
  }

  /// Returns whether the game has played a shot although the pull had been taken back.
  bool HasShotDespiteTakeBack() const { return hasShotDespiteTakeBack_; }

  // ---- PoolAIHost
  int GetAITargetPocketId() const override { return match_.pocketCall.CalledPocket(); }
  bool IsAIFreeBall() const override { return match_.IsBallInHand(); }
  bool isTargetPocketPicking() const override { return match_.pocketCall.IsTargetPocketPicking(); }
  void AI_PushOut() override { Press("Hud/pushOut/push"); }
  void AI_GiveUp() override { Press("Hud/pushOut/back"); }

 private:
  /// Look: waits and chooses a shot. CallPocket: calls a pocket. Place: moves the ball in hand. Point,
  /// Correct: aims, with the table and then with the wheel. Pull: pulls the power bar and shoots.
  enum class Phase { Look, CallPocket, Place, Point, Correct, Pull };
  static constexpr int kStepsPerSecond = 60, kLookSteps = 30;
  static constexpr int kMaxSteps = 600;  // of a phase
  static constexpr int kTapSteps = 4;    // the finger touches the screen at step 1, and lifts at this step
  static constexpr int kAfterTap = 8;    // the step at which the game has handled the tap

  void StartPhase(Phase next) {
    phase_ = next;
    steps_ = 0;
  }

  // ---- the finger
  /// Puts the finger down, or moves it if it is already down.
  void MoveFinger(Vec2 pixel) {
    isFingerDown_ ? touch().fingerMove(pixel) : touch().fingerDown(pixel);
    isFingerDown_ = true;
    finger_ = pixel;
  }
  void Lift() {
    if (isFingerDown_) touch().fingerUp(finger_);
    isFingerDown_ = false;
  }
  void Press(const char* path) {
    if (Node* node = findShown(path))
      if (Widget* widget = widgetOf(*node)) {
        touch().fingerDown(Touch::pixelOf(*widget));
        touch().fingerUp(Touch::pixelOf(*widget));
      }
  }
  /// Presses a control, unless the finger is already down. Returns false in the step of the press: the finger
  /// may move from the next step on.
  bool HoldControl(const char* path) {
    if (isFingerDown_) return true;
    if (Node* node = findShown(path)) MoveFinger(Touch::pixelOf(*widgetOf(*node)));
    return false;
  }
  Vec2 Pixel(Vec3 world) const { return scene_.CurrentCamera().worldToScreen(world); }

  // ---- the turn
  static float MaxStrength() {
    const auto& data = GameData::Instance().poolData;
    return data.GetCueStrength(data.GetCueId(/*isSelf=*/true), /*strengthUnit=*/1, /*level=*/0);
  }
  void Think() {
    ai_->EnterThink();
    const auto next = ai_->HandleThink();
    // None: `AI_GiveUp` has handed the turn back to the opponent.
    if (next == pool::PoolAIBase::Next::None) return StartPhase(Phase::Look);
    goal_ = {ai_->getTarX(), ai_->getTarY(), ai_->getAngle(), ai_->getStrength()};
    if (loses_ && !match_.IsShowBreakOffArea()) ChooseLosingShot();
    if (next == pool::PoolAIBase::Next::PickPocket) return StartPhase(Phase::CallPocket);
    StartPhase(IsAIFreeBall() ? Phase::Place : Phase::Point);
  }

  /// Returns the rules of this match. An offline match has no mode that would tell them.
  static int Contest() {
    return GameData::Instance().poolData.Is9BallMode() ? Verify::CONTEST_9 : Verify::CONTEST_8;
  }

  /// Replaces the shot that `ai_` has chosen by the best shot, except for the break.
  void ChooseBestShot() {
    const auto& table = match_.M_PoolTable();
    if (table.isFirstShoot) return;
    const BestShot shots(table, Contest(), MaxStrength());
    const auto best = shots.Find({goal_.angle, goal_.strength});
    goal_.angle = best.angle;
    goal_.strength = best.strength;
  }

  /// Replaces the shot that `ai_` has chosen by a shot that loses the match, if there is such a shot.
  void ChooseLosingShot() {
    const auto& table = match_.M_PoolTable();
    const auto loses = [&](float angle, float strength) {
      const auto shot = ProtoHelper::CreateCCShootStatus(/*cue_id=*/0, /*has_shooted=*/true, angle,
                                                         /*aim_px=*/0, /*aim_py=*/0, strength, table.balls,
                                                         /*target_pocket_id=*/-1);
      const auto answer = Verify::HandleRequest(ProtoHelper::CreateCCVerifyRequestStatus(
          shot, match_.GameRoundState(), Contest(), /*is_first_shoot=*/false));
      return answer.has_rrs() && answer.rrs().win() == 1 - match_.CurPlayId();
    };
    const float maxStrength = MaxStrength();
    for (const float strength : {0.5f * maxStrength, 0.9f * maxStrength})
      for (float angle = 0; angle < 360; angle += 0.25f)
        // A finger isn't exact, so the shot must also lose when it is slightly off.
        if (loses(angle, strength) && loses(angle + 0.02f, 1.01f * strength) &&
            loses(angle - 0.02f, 0.99f * strength)) {
          goal_ = {table.balls[0].x, table.balls[0].y, angle, strength};
          return;
        }
  }

  void CallPocket() {
    const Vec2 pocket = TableView::pocketPosition(std::max(ai_->targetPocketId, 0));
    constexpr float kMarkHeight = 4;  // scene units
    if (steps_ == 1) return MoveFinger(Pixel({pocket.x, kMarkHeight, pocket.y}));
    if (steps_ == kTapSteps) Lift();
    if (steps_ < kAfterTap) return;
    // If a pocket must still be called, the tap has missed the mark. In the 3D view, the mark can be out of
    // sight. So tap again in the 2D view, which shows all pockets.
    if (isTargetPocketPicking() && !scene_.IsView2D()) scene_.OnSwitchView();
    StartPhase(isTargetPocketPicking() ? Phase::CallPocket : IsAIFreeBall() ? Phase::Place : Phase::Point);
  }

  void PlaceBall() {
    const auto& ball = match_.M_PoolTable().balls[0];
    if (!isFingerDown_) return MoveFinger(match_.CueBallPixel());
    constexpr float kMmToSceneUnits = 0.1f;
    constexpr float kMaxMiss = 1;  // mm
    // The table's x axis is the scene's z axis, and its y axis is the scene's x axis.
    const Vec2 goal = Pixel({goal_.y * kMmToSceneUnits, TableView::kBallHeight, goal_.x * kMmToSceneUnits});
    MoveFinger(finger_ + (goal - match_.CueBallPixel()) * 0.2f);  // slower and slower
    if (std::hypot(ball.x - goal_.x, ball.y - goal_.y) > kMaxMiss && steps_ < kMaxSteps) return;
    Lift();
    StartPhase(Phase::Point);
  }

  /// Returns the angle by which the cue still has to turn, in degrees.
  float RemainingTurn() const {
    return CueAim::ShortestTurn(scene_.IsView2D() ? match_.GetAimAngle() : scene_.camera3D->IdealYaw(),
                                goal_.angle);
  }

  /// Turns the cue roughly to the right angle: with a tap in the 2D view, with a drag in the 3D view.
  void PointRoughly() {
    // The best shot depends on the cue ball's position, so it is chosen after the ball in hand was placed.
    if (steps_ == 1 && wins_) ChooseBestShot();
    if (!scene_.IsView2D()) {
      if (std::abs(RemainingTurn()) < 3 || steps_ > kMaxSteps) {
        Lift();
        return StartPhase(Phase::Correct);
      }
      // The smaller the remaining turn, the shorter the drag.
      const float drag = std::clamp(RemainingTurn() * 3, -40.0f, 40.0f);  // pixels per step
      const Vec2 start = surfaceSize() * Vec2(0.5f, 0.6f);                // beside all controls
      return MoveFinger(isFingerDown_ ? finger_ + Vec2(drag, 0) : start);
    }
    if (steps_ == 1) return MoveFinger(Pixel(match_.CueBall() + CueAim::Direction(goal_.angle) * 30.0f));
    if (steps_ == kTapSteps) Lift();
    if (steps_ == kAfterTap) StartPhase(Phase::Correct);
  }

  /// Turns the cue exactly to the right angle, with the wheel.
  void CorrectAim() {
    if (std::abs(RemainingTurn()) > 0.01f && steps_ < kMaxSteps) {
      const float drag = std::clamp(RemainingTurn() * 80, -90.0f, 90.0f);  // pixels per step
      if (HoldControl("Hud/wheelEdge/wheel")) MoveFinger(finger_ + Vec2(0, drag));
      return;
    }
    Lift();
    // In the 3D view, the aim follows the camera, which may still turn. Wait for it, but not much
    // longer than kMaxSteps.
    if (std::abs(CueAim::ShortestTurn(match_.GetAimAngle(), goal_.angle)) >= 0.02f &&
        steps_ <= kMaxSteps + kStepsPerSecond)
      return;
    // Players sometimes take a pull back. This script does the same, unless `Hand::isPrecise` is set.
    takesPullBack_ = !Hand::isPrecise && randomNumbers().range(0, 3) == 0;
    StartPhase(Phase::Pull);
  }

  /// Pulls the power bar down in 20 steps and lets it go. If the pull is taken back, the finger first moves
  /// up again.
  void PullAndShoot() {
    const float maxStrength = MaxStrength();
    const float dragStart = Touch::kDragThreshold * surfaceSize().y / UIRoot::kScreenHeight;
    constexpr float kFullPull = 200;  // pixels for full power in a window that is 720 pixels high
    const float distance = dragStart + kFullPull * std::clamp(goal_.strength / maxStrength, 0.02f, 1.0f);
    constexpr int kPress = 4, kPulled = 25, kTakenBack = 46, kAfterShot = 60;  // in steps of this phase
    const Vec2 pull{0, distance / (kPulled - kPress - 1)};                     // per step
    if (steps_ < kPress || !HoldControl("Hud/powerEdge/power")) return;
    if (steps_ < kPulled) return MoveFinger(finger_ - pull);
    if (takesPullBack_ && steps_ < kTakenBack) return MoveFinger(finger_ + pull);
    Lift();
    if (steps_ <= kAfterShot) return;
    // If the player still aims after a shot, the game has refused it. Then choose a shot again.
    StartPhase(takesPullBack_ ? Phase::Pull : Phase::Look);
    takesPullBack_ = false;
  }

  PlaySceneCtr& scene_;
  PoolCtr& match_;
  bool wins_, loses_;
  std::unique_ptr<pool::PoolAIBase> ai_;
  struct {
    float x, y, angle, strength;
  } goal_{};  // the chosen shot, with the position for the ball in hand
  Phase phase_ = Phase::Look;
  int steps_ = 0;  // since the phase began
  Vec2 finger_{0};
  bool isFingerDown_ = false;
  bool takesPullBack_ = false;  // this pull must not shoot; the next one does
  bool hasShotDespiteTakeBack_ = false;
};

bool IsPlaying() { return PlaySceneCtr::Instance() && GameState::Instance().M_PlayState == PlayState::PLAY; }

/// Searches for an online match in a room, without using the menu.
Result findMatch(Call& call, int room) {
  GameData& data = GameData::Instance();
  if (call.isFirstStep) {
    const bool plays =
        IsPlaying() && data.poolData.isNetVs && !PlaySceneCtr::Instance()->poolCtr->IsGameEndState();
    if (plays || data.poolData.tourState != PoolData::TOURSTATE_NONE)
      return failed(call, "the player is in a match or a tournament");
    const VsModeData* mode = VsModeData::GetVsModeDataById(room);
    if (!mode || !NetMgr::Instance().IsLoginSuccessed()) return failed(call, "no such room, or not online");
    data.poolData.SetVsModeData(mode);
    NetMgr::Instance().Match();
  }
  if (GameMgr::Instance().IsInPlay() && data.poolData.isNetVs) return Result::Done;
  return call.elapsed < 60 ? Result::Running : failed(call, "no opponent was found");
}

Result startMatch(Call& call) {
  const auto& words = call.arguments;
  if (words.size() == 2 && words[0] == "online") return findMatch(call, std::atoi(words[1].c_str()));
  if (words.size() != 2 || (words[0] != "8" && words[0] != "9") || (words[1] != "ai" && words[1] != "two"))
    return failed(call, "match 8|9 ai|two, or match online ROOM");
  if (!GameMgr::Exists() || !GameMgr::Instance().M_PlaySceneCtr() || scenes().find("Start/Loader"))
    return call.elapsed < 20 ? Result::Running : failed(call, "the game has not loaded");
  UIMgr2D::Instance().dlgPanelCtr->HideAtOnce();  // the last match's result may still be open
  auto& match = GameData::Instance().poolData;
  match.isOpponentAI = words[1] == "ai";
  match.poolType = words[0] == "9" ? PoolType::NINEBALL : PoolType::EIGHTBALL;
  GameMgr::Instance().StartPlay_Offline();
  return Result::Done;
}

Result play(Call& call) {
  constexpr double kMaxSeconds = 3600;
  static std::unique_ptr<ScriptPlayer> player;
  static bool isLastShotRunning = false;  // the shot before this command
  if (!IsPlaying()) return failed(call, "there is no match");
  const auto scene = PlaySceneCtr::Instance();
  const auto hasOption = [&](const char* word) {
    return !call.arguments.empty() && call.arguments[0] == word;
  };
  const bool oneShot = hasOption("shot"), wins = hasOption("win"), loses = hasOption("lose");
  const bool hasTimeLimit = !call.arguments.empty() && !oneShot && !wins && !loses;
  if (call.isFirstStep) {
    player = std::make_unique<ScriptPlayer>(*scene, wins, loses);
    isLastShotRunning = true;
  }
  isLastShotRunning &= scene->poolCtr->IsRunningState();
  const bool isTimeOver = hasTimeLimit && call.elapsed >= std::atof(call.arguments[0].c_str());
  const bool hasShot =
      oneShot && !isLastShotRunning && scene->poolCtr->IsRunningState() && scene->poolCtr->IsSelfTurn();
  if (hasShot || scene->poolCtr->IsGameEndState() || isTimeOver) {
    player.reset();
    return Result::Done;
  }
  if (call.elapsed >= kMaxSeconds) return failed(call, "the match does not end");
  if (DlgPanelCtr* host = DlgPanelCtr::Instance(); host && host->isVisible<ConnectFailedDlgCtr>())
    return failed(call, "the connection is lost, and the game waits for an answer");
  player->Step();
  if (player->HasShotDespiteTakeBack())
    return failed(call, "the game has played a shot although the pull had been taken back");
  return Result::Running;
}

Result replay(Call& call) {
  if (!IsPlaying()) return failed(call, "there is no match");
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  if (call.isFirstStep) match.OnReplayShoot();
  return match.IsRunningState() ? Result::Running : Result::Done;
}

/// Prints a hash of the last shot, and the exact positions of the balls after it.
void PrintTable(const PoolCtr& match) {
  const RecordShootData& last = GameData::Instance().poolData.recordShootData;
  std::string shot = fmt::format("{:a} {:a} {:a} {:a}", last.strength, last.spx, last.spy, last.aimAngle);
  for (const BallState& ball : last.poolBalls)
    if (ball.is_available) shot += fmt::format(" {}:{:a},{:a}", ball.ball_id, ball.pos_x, ball.pos_y);
  std::string text;
  for (const pool::PoolBall& ball : match.M_PoolTable().balls)
    if (ball.isAvailable) text += fmt::format(" {}:{:a},{:a}", ball.id, ball.x, ball.y);
  std::printf("table %zx%s\n", std::hash<std::string>()(shot), text.c_str());
  std::fflush(stdout);
}

/// Prints the result that the player sees at the end of an online match.
void PrintResult() {
  const GameData& data = GameData::Instance();
  static int lastWinner = data.runningData.winId;
  const int winner = data.runningData.winId;
  if (std::exchange(lastWinner, winner) == winner || winner < 0 || !data.poolData.isNetVs) return;
  std::printf("told %s %s\n", data.playerData.id.c_str(), winner == 0 ? "won" : "lost");
  std::fflush(stdout);
}

/// From now on, prints the table after each shot, and the result of each online match. Two games that play
/// each other must print the same tables.
Result printTables(Call& call) {
  static const auto& listener = *new Alive;  // never destroyed: listens until the program ends
  static bool wasRunning = false;
  static const Handle watch = loop().on(Loop::Phase::LateUpdate, listener, [] {
    PrintResult();
    PoolCtr* match = IsPlaying() ? PlaySceneCtr::Instance()->poolCtr.get() : nullptr;
    const bool isRunning = match && match->IsRunningState();
    // Only the step in which a shot has ended continues here.
    if (!std::exchange(wasRunning, isRunning) || isRunning || !match || match->IsReloginState()) return;
    PrintTable(*match);
    const auto& reported = match->Online().ReportedResult();
    if (match->IsNet() && match->IsWaitingRoundResultState() && !VerifyTest::TestClient(*reported))
      Debuger::LogError("Script", "the shot has another result in its replay");
  });
  return Result::Done;
}

}  // namespace

void addMatchCommands() {
  Script::add("match", startMatch);
  Script::add("play", play);
  Script::add("replay", replay);
  Script::add("tables", printTables);
}
