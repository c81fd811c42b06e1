#include "menu/tutorial/TutorialGroupCtr.h"

#include <utility>

#include "analytics/Flurry.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"

namespace {
/// The steps, which are also the indices of their texts in Dsp::TUTORIAL_STEP_DSP.
enum StepId { Welcome, Aim, Shoot, AimAfterMiss, ToAbove, Ready };

struct Step {
  std::string_view title, button;  // of the prompt; the step's text begins with the title
  // What the player does in this step.
  bool aims = false;
  bool shoots = false;
  bool switchesView = false;  // to the view from above
};
constexpr Step kSteps[] = {{.title = "Welcome!", .button = "Start"},
                           {.aims = true},
                           {.shoots = true},
                           {.aims = true},
                           {.switchesView = true},
                           {.title = "You're ready", .button = "Start now"}};

PlayPanelCtr& Hud() { return *PlayPanelCtr::Instance(); }

/// Returns whether the player has played before. Records of older versions don't contain `isTutorialOver`,
/// but they count the matches.
bool HasPlayed() {
  const GameData& data = GameData::Instance();
  const PlayerData& player = data.playerData;
  const bool hasChosenName = !player.name.empty() && !player.name.starts_with("guest");
  const bool hasSeenMatchTips = data.settingData.helpItemTipId > 0;
  return hasChosenName || hasSeenMatchTips || player.statis_8ball.PlayCount() > 0 ||
         player.statis_9ball.PlayCount() > 0;
}
}  // namespace

TutorialGroupCtr* TutorialGroupCtr::Instance() { return scenes().first<TutorialGroupCtr>(); }

bool TutorialGroupCtr::IsPending() {
  bool& over = GameData::Instance().settingData.isTutorialOver;
  over = over || (Script::isPlaying && !showsInScripts) || HasPlayed();
  return !over;
}

void TutorialGroupCtr::InitView() {
  Hud().onTutorialShot.connect(*this, [this](bool potted) { OnShot(potted); });
  Hud().onTutorialExit.connect(*this, [this] { ExitTutorial(); });
  Hud().forceCtr->onReleased.connect(*this, [this] { OnReleased(); });
  MenuLink::Register("tutorial", [this] { StartPlayTutorail(); });
}

/// Ends the tutorial when an online match begins. That can happen when the player has cancelled a search too
/// late.
void TutorialGroupCtr::HideAtOnce() {
  const PoolData& match = GameData::Instance().poolData;
  if (match.isNetVs || match.isTour) EndModeTutorail();
}

// ---- two shots

void TutorialGroupCtr::StartPlayTutorail() {
  if (tutorailing) return;
  tutorailing = isTutorial3D = true;
  auto& match = GameData::Instance().poolData;
  match.isOpponentAI = false;
  match.poolType = PoolType::TUTORIAL;
  GameMgr::Instance().StartPlay_Offline();
  LookAtFirstBall();
  SetItemVisible(&node(), true);
  SetStep(Welcome);
}

void TutorialGroupCtr::LookAtFirstBall() {
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  scene.camera3D->_Reset();
  scene.OnSwitchView(PlaySceneCtr::kViewState3D);
  scene.poolCtr->lesson.OnTutorial_3DStart();
}

/// Sets up the same shot again after a miss. From where the balls are now, it may be too difficult for a
/// beginner.
void TutorialGroupCtr::TryAgain() {
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  if (isTutorial3D) {
    scene.StartGame();
    LookAtFirstBall();
  } else {
    scene.poolCtr->lesson.OnTutorial_2DStart();
  }
  SetStep(AimAfterMiss);
}

void TutorialGroupCtr::SetStep(int stepId) {
  nextStepTimer_.kill();
  curStepId = stepId;
  lastHandState = -1;
  if (!GameData::Instance().settingData.isTutorialOver) {
    // The statistics number the steps in the order in which the player sees them. Aim, Shoot and AimAfterMiss
    // belong to both parts of the tutorial, so each of them has two numbers.
    const bool isSecondTime = !isTutorial3D && stepId != ToAbove;
    constexpr int kReadyNumber = 8, kStepsBeforeSecondPart = 4;
    const int number = stepId == Ready ? kReadyNumber
                       : isSecondTime  ? stepId + kStepsBeforeSecondPart
                                       : stepId;
    Flurry::FlurryLogEvent(Flurry::TUTORAIL_STEP, number);
  }
  const Step& step = kSteps[stepId];
  std::string_view text = Dsp::TUTORIAL_STEP_DSP[size_t(stepId)];
  if (stepId == Aim && !isTutorial3D) text = Dsp::TUTORIAL_2D_STEP1_DSP;
  const bool isPrompt = !step.title.empty();
  for (auto& part : {prompt, bubble, target, sweep, climb, pull, view}) SetItemVisible(part, false);
  if (isPrompt) {
    title->setText(step.title);
    promptText->setText(text.substr(step.title.size() + 1));  // without the title and the space after it
    startText->setText(step.button);
  } else {
    bubbleText->setText(text);
    about->setSprite(step.switchesView ? "play:2D_Camara_btn" : isTutorial3D ? "kit:ball_1" : "kit:ball_11");
  }
  SetItemVisible(isPrompt ? prompt : bubble, true);
  SetItemVisible(target, step.aims);
  SetItemVisible(view, step.switchesView);
  step.shoots ? PointAtPowerBar() : Hud().forceCtr->Hide();
}

void TutorialGroupCtr::PointAtPowerBar() {
  Hud().forceCtr->ShowForTutorial();
  pull->setScale(GameData::Instance().settingData.IsPowerBarLeft ? Vec3(-1, 1, 1) : Vec3(1));
  SetItemVisible(pull, true);
}

void TutorialGroupCtr::Update(float) {
  if (!tutorailing) return;
  if (kSteps[curStepId].shoots) {
    pull->setWorldPosition(Hud().forceCtr->node().worldPosition());
    pull->find("hand")->setActive(!touch().isDown());
  }
  if (!kSteps[curStepId].aims) return;
  if (PlaySceneCtr::Instance()->poolCtr->lesson.IsAimTutoiralTargetBall()) return SetStep(Shoot);
  ShowAimHand();
}

/// Keeps the ring around the ball, and shows a hand that moves towards the ball. The hand disappears while
/// the player's finger is down, and starts again afterwards.
void TutorialGroupCtr::ShowAimHand() {
  const PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  constexpr size_t kTargetBall = 1;  // in both parts; in the second part it looks like ball 11
  const Vec3 ball = scene.CurrentCamera().worldToScreen(scene.tableView->balls[kTargetBall].position);
  SetItemVisible(target, ball.z > 0);  // hidden while the ball is behind the camera
  target->setPosition(Vec3((Vec2(ball) - surfaceSize() / 2.0f) * UIRoot::unitsPerPixel(), 0));

  constexpr int kLeft = 0;
  const bool isFromAbove = scene.IsView2D();
  const bool isBallLeft = scene.poolCtr->lesson.GetCueAndTargetPanelRelation() == kLeft;  // of the aim line
  const bool isFingerDown = touch().isDown();
  // The hand starts again when any of the three has changed.
  const int state = (isFingerDown ? 4 : 0) + (isFromAbove ? 2 : 0) + (isBallLeft ? 1 : 0);
  if (state == std::exchange(lastHandState, state)) return;
  SetItemVisible(sweep, false);
  SetItemVisible(climb, false);
  Node& shown = isFromAbove ? *climb : *sweep;
  // The layout is for a ball at the left. For a ball at the right it is mirrored, except for the hand.
  const Vec3 mirror = isBallLeft ? Vec3(1) : isFromAbove ? Vec3(1, -1, 1) : Vec3(-1, 1, 1);
  shown.setScale(mirror);
  shown.find("hand")->setScale(mirror);  // mirrored twice, so it looks as before
  SetItemVisible(&shown, true);
  shown.find("hand")->setActive(!isFingerDown);
}

void TutorialGroupCtr::OnReleased() {
  if (!tutorailing) return;
  SetItemVisible(pull, false);
  SetItemVisible(bubble, false);  // it must not cover the pocket
}

void TutorialGroupCtr::OnShot(bool potted) {
  if (!tutorailing || curStepId != Shoot || nextStepTimer_.playing()) return;
  if (!potted) return loop().atStepEnd(*this, [this] { TryAgain(); });
  constexpr float kPauseSeconds = 1;
  // ToAbove begins the second part. After the second part, the player is ready.
  nextStepTimer_ =
      after(*this, kPauseSeconds, [this] { SetStep(std::exchange(isTutorial3D, false) ? ToAbove : Ready); });
}

void TutorialGroupCtr::OnStart() { curStepId == Ready ? EndPlayTutorial() : SetStep(Aim); }

void TutorialGroupCtr::OnStart2D() {
  PlaySceneCtr::Instance()->poolCtr->lesson.OnTutorial_2DStart();
  SetStep(Aim);
}

void TutorialGroupCtr::ExitTutorial() {
  EndTutorial();
  PlaySceneCtr::Instance()->OnBack2Menu();
}

// ---- the way to the first match

void TutorialGroupCtr::EndPlayTutorial() {
  SetItemVisible(&node(), false);
  const bool offline = GameData::Instance().netData.playOnOffline;
  if (offline) EndTutorial();                             // there is no card of an online room to tap
  MenuSceneCtr::Instance().m_EnterShowBasePanel = false;  // the rooms open instead of the home screen
  PlaySceneCtr::Instance()->OnBack2Menu();
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  if (offline) {
    // The home screen shows this card when the player goes back.
    menu.mainGroupCtr->mainGroupDragCtr->ShowCard(MainGroupBtn::VSOFFLINE_8BALL);
    return menu.PushAndShow(*menu.offlineModesCtr);
  }
  // The strip with the cards of the rooms slides in. Until it has stopped, the dark veil is invisible, but
  // already blocks all touches.
  menu.lessonVeil->setAlpha(0);
  SetItemVisible(menu.lessonVeil, true);
  menu.eightBall1V1ModesCtr->Delegate_OnShowOver = [this] { StartModeTutorail(); };
  menu.PushAndShow(*menu.eightBall1V1ModesCtr);
}

void TutorialGroupCtr::StartModeTutorail() {
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  const auto& strip = menu.eightBall1V1ModesCtr->vsGroupDragCtr;
  firstRoom_ = dynamic_cast<VsModeCardBtn*>(strip->GetScrollItem(strip->M_CurSelectedId()));
  firstRoom_->SetHighlighted(true);
  tween(*menu.lessonVeil, alpha(*menu.lessonVeil), 0.68f, 0.4f);
}

void TutorialGroupCtr::EndModeTutorail() {
  if (!tutorailing) return;
  EndTutorial();
  if (firstRoom_) firstRoom_->SetHighlighted(false);
  Widget& veil = *MenuPanelCtr::Instance().lessonVeil;
  tween(veil, alpha(veil), 0.0f, 0.4f).then([&veil] { SetItemVisible(&veil, false); });
}

void TutorialGroupCtr::EndTutorial() {
  tutorailing = false;
  nextStepTimer_.kill();
  SetItemVisible(&node(), false);
  MenuLink::UpdateBadgesAndEffects();
  GameData::Instance().settingData.isTutorialOver = true;
  GameData::Instance().Save();
}
