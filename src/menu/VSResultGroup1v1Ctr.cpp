#include "menu/VSResultGroup1v1Ctr.h"

#include <utility>

#include "core/time/Timer.h"
#include "core/values/Dsp.h"
#include "data/PData.h"
#include "data/match/RunningData.h"
#include "data/records/SettingData.h"
#include "data/tables/play/ChatData.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "net/ApiCode.h"
#include "net/NetMgr.h"
#include "net/UpdatePlayer.h"
#include "offers/promotions/ChipPromotMgr.h"
#include "proto/match.h"
#include "proto/result.h"
#include "ui/FoundMatch.h"
#include "ui/GameMgr.h"
#include "ui/ResultSteps.h"
#include "ui/effects/EffectPanelCtr.h"

namespace {

/// Tournaments continue by themselves, and all-in rooms have no rematch.
bool CanRematch() { return !PData().isTour && !PData().IsAllInMode() && PData().IsVsCoinEnough(); }
/// Both players have agreed on a rematch, and it has been paid for.
bool IsAgreed() { return NData().MatchSuccess() && !PData().isTour; }
/// The tournament continues, with or without this player.
bool IsTourOn() { return PData().isTour && !NData().winData.isTourChampion && !PData().loseConnectInTour; }
}  // namespace

void VSResultGroup1v1Ctr::Create() {
  auto& on = NetMgr::Instance().messages;
  on.On<CCReMatchResponse>(*this, [this](auto& answer) {
    if (IsError(answer.status())) return OnNetResponse_RematchAccpet(false);
    OnNetResponse_RematchRequest();
  });
  on.On(ApiCode::API_ACCEPT_RESPONSE, *this,
        [this](const NetMessage&) { OnNetResponse_RematchAccpet(false); });
  // Requests and refusals from before the end of this match belong to the previous match.
  on.On<CCWinResponse>(*this, [this](auto&) { oppoWantsRematch_ = oppoRefused_ = false; });
  on.On<CCWinResponse>(
      *this, [this](auto&) { TakeLateResult(); }, NetScene::Menu);
  // The opponent may have sent this message during the match.
  on.On<CCChatResponse>(
      *this,
      [this](auto& heard) {
        const ChatData* phrase = ChatData::GetChatDataById(heard.id());
        if (m_IsVisible && phrase && phrase->m_PackId != ChatData::EMOJIS &&
            !GameData::Instance().settingData.DisableChat)
          page_->oppoTalk->Talk(phrase->m_Talking);
      },
      NetScene::Menu);
  ResultSteps::Add("rewards", [this](auto goOn) { page_->Reveal(goOn); });
  NetMgr::Instance().onMatchFound.AddListener(*this, [this] {
    oppoWantsRematch_ = oppoRefused_ = false;  // they belonged to the last match
    if (m_IsVisible && IsAgreed()) PlayAgain();
  });
}

// ---- showing

void VSResultGroup1v1Ctr::ShowIn(float duration) {
  DoTweenAnimationPanel::ShowIn(duration);
  DropPage();
  shownAt_ = clockNow().game;
  FoundMatch::ShownBy(*this);
  const bool won = GameData::Instance().runningData.winId == 0;
  Node* made = instantiate(!won                       ? "menu/ResultLost"
                           : ResultPage::IsChampion() ? "menu/ResultChampion"
                                                      : "menu/Result",
                           &node());
  page_ = made ? made->get<ResultPage>() : nullptr;
  page_->onBack = [] { MenuSceneCtr::Instance().OnBack(); };
  page_->onRematch = [this] { OnRematch(); };
  page_->onAccept = [this] { OnAccept(); };
  page_->onReject = [this] { OnReject(); };
  page_->Fill();
}

void VSResultGroup1v1Ctr::ShowOver() {
  DoTweenAnimationPanel::ShowOver();
  const auto credit = [this] { ResultSteps::Run("credit bar", *page_, [this] { AllAnimationOver(); }); };
  ResultSteps::Run("rewards", *page_, [this, credit] { ShowNewLevelDlg(credit); });
}

void VSResultGroup1v1Ctr::ShowNewLevelDlg(std::function<void()> goOn) {
  std::exchange(NData().winData.isLevelUp, false) ? ResultSteps::Run("level-up", *page_, std::move(goOn))
                                                  : goOn();
}

/// Shows the match's rewards when the server sends them late. The winner is known already.
void VSResultGroup1v1Ctr::TakeLateResult() {
  if (!ready_ || IsAgreed() || !std::exchange(NData().winData.isValid, false)) return;
  page_->CorrectExp();
  ShowNewLevelDlg([] {});
}

void VSResultGroup1v1Ctr::AllAnimationOver() {
  if (IsTourOn()) {
    if (PData().isWin) return BackToBracketInTime();
    return ResultSteps::Run("advert", *page_, [this] {
      ready_ = true;
      page_->ShowButtons(ResultPage::Offer::WayBack);
      TakeLateResult();
    });
  }
  const auto match = PlaySceneCtr::Instance();
  const auto showBack = [page = page_, this] {
    if (!page) return;
    ready_ = true;
    IsAgreed() ? PlayAgain() : UpdateUI_RematchBtn();
    TakeLateResult();
  };
  match ? match->HandleADAndRate(showBack) : showBack();
}

void VSResultGroup1v1Ctr::DropPage() {
  ready_ = false;  // the opponent may still answer
  if (page_) page_->node().destroy();
}

void VSResultGroup1v1Ctr::HideOver() {
  DropPage();
  DoTweenAnimationPanel::HideOver();
}
void VSResultGroup1v1Ctr::ForceHide() {
  computer_.kill();
  FoundMatch::NoLongerShownBy(*this);
  DropPage();
  DoTweenAnimationPanel::ForceHide();
}

bool VSResultGroup1v1Ctr::IOnBackHide() {
  if (!ready_ || IsAgreed()) return false;
  if (IsTourOn()) return BackToBracket(), false;  // stays on the stack until the bracket replaces it
  if (PData().isTour) PData().tourState = PoolData::TOURSTATE_NONE;
  ready_ = false;
  computer_.kill();
  FoundMatch::NoLongerShownBy(*this);
  if (std::exchange(NData().rematchState, ReMatchState::NONE) == ReMatchState::RUNNING)
    NetMgr::Instance().AcceptChallenge(false);
  oppoWantsRematch_ = oppoRefused_ = false;
  NetMgr::Instance().QuitRoomRequest(PData().contestType());
  Timer::Start(*this, 1, [] { ChipPromotMgr::OnExitRoom(); });
  HideOut(1);
  return true;
}

/// Returns to the bracket without a button after a win, when the player has had time to read. Waits for the
/// coins of a new level, too: they would cover the bracket.
void VSResultGroup1v1Ctr::BackToBracketInTime() {
  constexpr double kRead = 4;
  constexpr float kLook = 0.2f;
  if (std::exchange(NData().winData.isValid, false)) {  // a late result
    page_->CorrectExp();
    return ShowNewLevelDlg([this] { BackToBracketInTime(); });
  }
  const auto* effects = scenes().first<EffectPanelCtr>();
  if (clockNow().game < shownAt_ + kRead || (effects && effects->IsPouring()))
    after(*page_, kLook, [this] { BackToBracketInTime(); });
  else
    BackToBracket();
}

void VSResultGroup1v1Ctr::BackToBracket() {
  ready_ = false;
  Delegate_OnHideOver = [this] {
    MenuSceneCtr::Instance().RemovePanel(this);
    // After a lost connection, the next match may have begun already.
    if (!GameMgr::Instance().IsInMenu()) return;
    auto& bracket = MenuPanelCtr::Instance().ShowTourVsMatchPanel();
    bracket.BackEnter(PData().isWin);
    if (PData().loseConnectInTour) bracket.TourIsOver();
  };
  HideOut(1);
}

// ---- rematch

void VSResultGroup1v1Ctr::UpdateUI_RematchBtn() {
  using Offer = ResultPage::Offer;
  const bool can = CanRematch() && !oppoRefused_;
  page_->ShowButtons(!can ? Offer::WayBack : oppoWantsRematch_ ? Offer::Answer : Offer::Rematch);
  if (can && oppoWantsRematch_) page_->oppoTalk->Talk(Dsp::WANTREMATCH);
  if (oppoRefused_ && CanRematch()) page_->oppoTalk->Talk(Dsp::CANNOTREMATCH);
}

void VSResultGroup1v1Ctr::OnRematch() {
  if (IsAgreed()) return;  // a request would reset the match that was found
  page_->selfTalk->Talk(Dsp::WANTREMATCH);
  if (!PData().isOpponentAI) return NetMgr::Instance().Rematch();
  constexpr float kThinks = 3;
  computer_.kill();
  computer_ = after(*this, kThinks, [this] { OnNetResponse_RematchAccpet(false); });
}

void VSResultGroup1v1Ctr::Answer(bool accept) {
  NetMgr::Instance().AcceptChallenge(accept);
  NData().rematchState = ReMatchState::NONE;
  oppoWantsRematch_ = false;
  page_->selfTalk->Talk(accept ? Dsp::WANTREMATCH : Dsp::CANNOTREMATCH);
  page_->ShowButtons(accept ? ResultPage::Offer::Accepted : ResultPage::Offer::WayBack);
}

/// The request may arrive while the winner still sees the table. Then the result screen shows it.
void VSResultGroup1v1Ctr::OnNetResponse_RematchRequest() {
  const bool atTable = GameMgr::Instance().IsInPlay() && PData().isNetVs;
  if (IsAgreed()) return;
  if ((!m_IsVisible && !atTable) || Hiding() || !CanRematch())
    return NetMgr::Instance().AcceptChallenge(false);
  oppoWantsRematch_ = true;
  NData().rematchState = ReMatchState::RUNNING;
  if (ready_) UpdateUI_RematchBtn();
}

void VSResultGroup1v1Ctr::OnNetResponse_RematchAccpet(bool accept) {
  if (accept) return;
  oppoRefused_ = true;
  oppoWantsRematch_ = false;
  NData().rematchState = ReMatchState::FAILED;
  if (ready_) UpdateUI_RematchBtn();
}

/// Shows the opponent's message, then starts the match.
void VSResultGroup1v1Ctr::PlayAgain() {
  constexpr float kWord = 0.8f;
  if (page_) page_->oppoTalk->Talk(Dsp::WANTREMATCH);
  after(*this, kWord, [] { FoundMatch::Start(); });
}
