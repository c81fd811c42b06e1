#include "menu/VSMatchGroupCtr.h"

#include <utility>

#include "core/util/StrUtil.h"
#include "data/PData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/base/Loop.h"
#include "menu/MenuSceneCtr.h"
#include "menu/ModesCtr.h"
#include "net/NetMgr.h"
#include "ui/FoundMatch.h"
#include "ui/SpriteName.h"

namespace {
constexpr float kFadeSeconds = 0.6f;
constexpr float kRequestDelay = 3;  // seconds; a player who has chosen the wrong room can still go back
constexpr int64_t kLongestSilence = 3000;  // ms for which the server surely waits for an answer
}  // namespace

void VSMatchGroupCtr::Create() {
  // When the connection is lost, the server ends the search, so start it again. But if the server had found
  // an opponent, that match continues. The login may also offer a match that the player has already left.
  // `MatchRelogin` leaves it again in this step, so decide at the end of the step.
  NetMgr::Instance().onRefreshAfterLogin.AddListener(*this, [this] {
    loop().atStepEnd(*this, [this] {
      const bool isMatchRunning = GameData::Instance().netData.playGameStateData.isvalid;
      if (isSearching_ && secondsUntilRequest_ < 0 && !isMatchRunning) secondsUntilRequest_ = 0;
    });
  });
}

void VSMatchGroupCtr::ShowIn(float duration) {
  DoTweenAnimationPanel::ShowIn(duration);
  FoundMatch::SetScreen(*this);
  // Forget a match that was found earlier but never began, for example because the player went offline.
  GameData::Instance().netData.matchState = MatchState::NONE;
  Fill();
  reveal->Search(PData().selfData);
  isSearching_ = true;
  secondsUntilRequest_ = kRequestDelay;
}

void VSMatchGroupCtr::Fill() {
  const VsModeData& mode = *PData().vsModeData;
  SpriteName::UpdateVsModeSpriteName(mode.m_Id, logo);
  room->setText(mode.m_Name);
  // Some rooms have no view from above.
  rule->setText(std::string(RuleText(mode)) + (mode.IsOnlyIn3dView() ? ", in 3D only" : ""));
  SetItemVisible(fixedPrize, !mode.IsAllIn());
  SetItemVisible(allIn, mode.IsAllIn());
  prizeAmount->setText(StrUtil::GetNumWithComma(mode.m_Reward));
}

void VSMatchGroupCtr::Update(float dt) {
  if (!isSearching_) return;
  const NetData& net = GameData::Instance().netData;
  // Check this first, because another request would make the game forget the match.
  if (net.MatchSuccess()) return BeginMatch();
  // The server asks whether the player still waits. While the window is minimised or the machine sleeps, the
  // game can't answer, and the server ends the search without a message. So search again after such a time.
  // Cancel first: `NetMgr` then sends the next search only if the old one hasn't just found a match.
  const int64_t now = clockNow().wallMs, passed = now - std::exchange(updatedAt_, now);
  const bool isWaiting = secondsUntilRequest_ < 0 && net.matchState == MatchState::RUNNING;
  if (passed > kLongestSilence && isWaiting && NetMgr::Instance().IsLoginSuccessed()) {
    CancelMatch();
    RequestMatch();
  }
  // The server has found no opponent and has stopped searching. Request again, as long as the player can pay.
  if (secondsUntilRequest_ < 0 && net.matchState == MatchState::FAILED) {
    if (!PData().IsVsCoinEnough()) return OnCancle();
    secondsUntilRequest_ = kRequestDelay;
  }
  if (secondsUntilRequest_ < 0) return;
  secondsUntilRequest_ -= dt;
  if (secondsUntilRequest_ < 0) RequestMatch();
}

void VSMatchGroupCtr::BeginMatch() {
  isSearching_ = false;
  // This match may come from an earlier search, which the player gave up too late. It has been paid for, so
  // it begins. A tournament has its own screen.
  if (PData().isTour) {
    FoundMatch::ClearScreen(*this);
    return FoundMatch::OnMatchFound();
  }
  Fill();
  SetItemVisible(cancelBtn, false);
  SetItemVisible(prize, false);
  reveal->OnOpponentFound(Opponent(), PData().GetEntryFee(), [this] {
    Delegate_OnHideOver = [] { FoundMatch::Start(); };
    HideOut(kFadeSeconds);
  });
}

void VSMatchGroupCtr::RequestMatch() { NetMgr::Instance().Match(); }
void VSMatchGroupCtr::CancelMatch() { NetMgr::Instance().MatchQuit(); }
PlayerData VSMatchGroupCtr::Opponent() const { return PData().GetOppoData(); }

void VSMatchGroupCtr::OnCancle() { MenuSceneCtr::Instance().OnBackButton(); }

bool VSMatchGroupCtr::IOnBackHide() {
  if (!std::exchange(isSearching_, false)) return false;
  FoundMatch::ClearScreen(*this);
  CancelMatch();
  HideOut(kFadeSeconds);
  return true;
}

void VSMatchGroupCtr::ForceHide() {
  isSearching_ = false;
  FoundMatch::ClearScreen(*this);
  DoTweenAnimationPanel::ForceHide();
}
