#include "match/MatchScript.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>

#include "data/GameData.h"
#include "engine/draw/Renderer.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "pool/PoolAI8Ball.h"
#include "pool/PoolAI9Ball.h"
#include "ui/GameMgr.h"

namespace {
using Call = Script::Call;
using Result = Script::Result;

Result failed(Call& call, const char* why) {
  call.error = why;
  return Result::Failed;
}

/// Chooses its shots like the computer opponent, and plays them as a person would.
class Robot : public pool::PoolAIHost {
 public:
  explicit Robot(PlaySceneCtr& scene) : scene_(scene), match_(*scene.poolCtr) {
    auto& table = match_.M_PoolTable();
    if (GameData::Instance().poolData.Is9BallMode())
      ai_ = std::make_unique<pool::PoolAI9Ball>(table, *this);
    else
      ai_ = std::make_unique<pool::PoolAI8Ball>(table, *this);
    ai_->difficulty = 4;
  }

  /// One step of the turn.
  void Step() {
    if (!match_.CanResponsePlayUIEvent()) {
      at_ = 0;
      return;
    }
    if (++at_ < kLook) return;
    if (at_ == kLook) return Think();
    if (carrying_) return Carry();
    const float rest = CueAim::Between(match_.GetAimAngle(), ai_->getAngle());
    if (at_ < kLook + kPatience && std::abs(rest) > 0.01f) return Turn(rest);
    Pull();
  }

  // ---- PoolAIHost
  int GetAITargetPocketId() const override {
    const auto& data = GameData::Instance().poolData;
    return match_.IsSelfTurn() ? data.selfTargetPocketId : data.oppoTargetPocketId;
  }
  bool IsAIFreeBall() const override { return match_.IsFreeBall() || match_.IsShowBreakOffArea(); }
  bool isTargetPocketPicking() const override { return match_.IsTargetPocketPicking(); }
  void AI_PushOut() override { match_.OnPushOut(); }
  void AI_GiveUp() override { match_.OnGiveUp(); }

 private:
  static constexpr int kLook = 30, kPatience = 600;  // steps

  void Think() {
    using Next = pool::PoolAIBase::Next;
    force_ = 0;
    carrying_ = false;
    ai_->EnterThink();
    const Next next = ai_->HandleThink();
    if (next == Next::None) return;
    if (next == Next::PickPocket) {
      const Vec2 pocket = TableView::pocket(std::max(ai_->targetPocketId, 0));
      const Vec2 pixel = Pixel({pocket.x, 4, pocket.y});
      scene_.OnPlayDragPanel_TouchDown(pixel);
      scene_.OnPlayDragPanel_TouchUp(pixel);
    }
    if (!IsAIFreeBall()) return;
    finger_ = match_.CueBallPixel();
    scene_.OnPlayDragPanel_TouchDown(finger_);
    carrying_ = true;
  }

  void Carry() {
    const auto& ball = match_.M_PoolTable().balls[0];
    const Vec2 goal = Pixel({ai_->getTarY() * 0.1f, TableView::kBallHeight, ai_->getTarX() * 0.1f});
    scene_.OnPlayDragPanel_Drag((goal - finger_) * 0.2f);
    finger_ += (goal - finger_) * 0.2f;
    if (std::hypot(ball.x - ai_->getTarX(), ball.y - ai_->getTarY()) > 1 && at_ < kLook + kPatience) return;
    scene_.OnPlayDragPanel_TouchUp(finger_);
    carrying_ = false;
  }

  void Turn(float rest) {
    if (scene_.IsView2D() && std::abs(rest) > 2) {
      const Vec3 way = CueAim::Direction(ai_->getAngle()) * 30.0f;
      return scene_.OnPlayDragPanel_QuickTap(Pixel(match_.CueBall() + way));
    }
    scene_.FineAdjustCue({0, std::clamp(rest * 60, -60.0f, 60.0f)});
  }

  void Pull() {
    const auto& data = GameData::Instance().poolData;
    const float full = data.GetCueStrength(data.GetCueId(true), 1, 0);
    const float wanted = std::clamp(ai_->getStrength() / full, 0.01f, 1.0f);
    if (!scene_.PullCue(force_)) return;
    if (force_ < wanted) {
      force_ = std::min(force_ + 0.05f, wanted);
      return;
    }
    at_ = 0;
    scene_.Strick(force_);
  }

  Vec2 Pixel(Vec3 world) const { return scene_.CurrentCamera().worldToScreen(world); }

  PlaySceneCtr& scene_;
  PoolCtr& match_;
  std::unique_ptr<pool::PoolAIBase> ai_;
  int at_ = 0;  // steps since the turn began
  bool carrying_ = false;
  Vec2 finger_{0};
  float force_ = 0;
};

Result startMatch(Call& call) {
  const auto& words = call.words;
  if (words.size() != 2 || (words[0] != "8" && words[0] != "9") || (words[1] != "ai" && words[1] != "two"))
    return failed(call, "match 8|9 ai|two");
  if (!GameMgr::Exists() || !GameMgr::Instance().M_PlaySceneCtr() || scenes().find("Start/Loader"))
    return call.since < 20 ? Result::Running : failed(call, "the game has not loaded");
  auto& match = GameData::Instance().poolData;
  match.isOpponentAI = words[1] == "ai";
  match.poolType = words[0] == "9" ? PoolType::NINEBALL : PoolType::EIGHTBALL;
  GameMgr::Instance().StartPlay_Offline();
  return Result::Done;
}

Result play(Call& call) {
  constexpr double kLongest = 3600;
  static std::unique_ptr<Robot> robot;
  PlaySceneCtr* scene = PlaySceneCtr::Instance();
  if (!scene || GameState::Instance().M_PlayState != PlayState::PLAY)
    return failed(call, "there is no match");
  if (call.first) robot = std::make_unique<Robot>(*scene);
  const double seconds = call.words.empty() ? kLongest : std::atof(call.words[0].c_str());
  if (scene->poolCtr->IsGameEndState() || (call.since >= seconds && !call.words.empty())) {
    robot.reset();
    return Result::Done;
  }
  if (call.since >= kLongest) return failed(call, "the match does not end");
  robot->Step();
  return Result::Running;
}
}  // namespace

void addMatchCommands() {
  Script::add("match", startMatch);
  Script::add("play", play);
}
