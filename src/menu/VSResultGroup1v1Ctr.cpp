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

/// Returns whether this match can have a rematch. Tournaments continue by themselves, and all-in rooms have
/// none.
bool CanRematch() { return !PData().isTour && !PData().IsAllInMode() && PData().IsVsCoinEnough(); }
/// Returns whether both players have agreed on a rematch, and have paid for it.
bool IsAgreed() { return NData().MatchSuccess() && !PData().isTour; }
/// Returns whether the tournament continues, with or without this player.
bool IsTourContinuing() {
  return PData().isTour && !NData().winData.isTourChampion && !PData().loseConnectInTour;
}
}  // namespace

void VSResultGroup1v1Ctr::Create() {
  auto& messages = NetMgr::Instance().messages;
  // In spite of its name, this message is the opponent's request for a rematch. With an error status, the
  // opponent refuses.
  messages.On<CCReMatchResponse>(*this, [this](auto& answer) {
    if (IsError(answer.status())) return OnNetResponse_RematchAccpet(/*accept=*/false);
    OnNetResponse_RematchRequest();
  });
  // The server sends this message only for a refusal. When both players agree, it sends the new match.
  messages.On(ApiCode::API_ACCEPT_RESPONSE, *this,
              [this](const NetMessage&) { OnNetResponse_RematchAccpet(/*accept=*/false); });
  // Without a connection, a player leaves the table, and the server refuses the rematch for both players. The
  // opponent may have requested it before this page opens, while the winner still sees the table.
  NetMgr::Instance().onDisConnect.AddListener(*this, [this] {
    if ((m_IsVisible || oppoWantsRematch_) && !IsAgreed()) OnNetResponse_RematchAccpet(/*accept=*/false);
  });
  // Requests and refusals from before the end of this match belong to the previous match.
  messages.On<CCWinResponse>(*this, [this](auto&) { oppoWantsRematch_ = oppoRefused_ = false; });
  messages.On<CCWinResponse>(
      *this, [this](auto&) { ShowLateRewards(); }, NetScene::Menu);
  // Shows a phrase that the opponent sent at the end of the match, and that arrives only now.
  messages.On<CCChatResponse>(
      *this,
      [this](auto& message) {
        const ChatData* phrase = ChatData::GetChatDataById(message.id());
        if (m_IsVisible && phrase && phrase->m_PackId != ChatData::EMOJIS &&
            !GameData::Instance().settingData.DisableChat)
          page_->oppoTalk->Talk(phrase->m_Talking);
      },
      NetScene::Menu);
  ResultSteps::Add("rewards", [this](auto onDone) { page_->Reveal(onDone); });
  NetMgr::Instance().onMatchFound.AddListener(*this, [this] {
    oppoWantsRematch_ = oppoRefused_ = false;  // they belonged to the last match
    if (m_IsVisible && IsAgreed()) StartRematch();
  });
}

// ---- showing

void VSResultGroup1v1Ctr::ShowIn(float duration) {
  DoTweenAnimationPanel::ShowIn(duration);
  DestroyPage();
  openedAt_ = clockNow().game;
  FoundMatch::SetScreen(*this);
  constexpr int kSelf = 0;
  const bool won = GameData::Instance().runningData.winId == kSelf;
  const char* layout = !won                       ? "menu/ResultLost"
                       : ResultPage::IsChampion() ? "menu/ResultChampion"
                                                  : "menu/Result";
  Node* created = instantiate(layout, &node());
  page_ = created ? created->get<ResultPage>() : nullptr;
  page_->onBack = [] { MenuSceneCtr::Instance().OnBackButton(); };
  page_->onRematch = [this] { OnRematch(); };
  page_->onAccept = [this] { OnAccept(); };
  page_->onReject = [this] { OnReject(); };
  page_->Fill();
}

void VSResultGroup1v1Ctr::ShowOver() {
  DoTweenAnimationPanel::ShowOver();
  const auto showCreditBar = [this] {
    ResultSteps::Run("credit bar", *page_, [this] { AllAnimationOver(); });
  };
  ResultSteps::Run("rewards", *page_, [this, showCreditBar] { ShowNewLevelDlg(showCreditBar); });
}

void VSResultGroup1v1Ctr::ShowNewLevelDlg(std::function<void()> onDone) {
  std::exchange(NData().winData.isLevelUp, false) ? ResultSteps::Run("level-up", *page_, std::move(onDone))
                                                  : onDone();
}

/// Shows the match's rewards when the server sends them late. The winner is known already.
void VSResultGroup1v1Ctr::ShowLateRewards() {
  if (!isRevealOver_ || IsAgreed() || !std::exchange(NData().winData.isValid, false)) return;
  page_->UpdateExp();
  ShowNewLevelDlg([] {});
}

void VSResultGroup1v1Ctr::AllAnimationOver() {
  if (IsTourContinuing()) {
    if (PData().isWin) return ReturnToBracketLater();
    return ResultSteps::Run("advert", *page_, [this] {
      isRevealOver_ = true;
      page_->ShowButtons(ResultPage::Buttons::OnlyBack);
      ShowLateRewards();
    });
  }
  const auto match = PlaySceneCtr::Instance();
  const auto showButtons = [page = page_, this] {
    if (!page) return;
    isRevealOver_ = true;
    IsAgreed() ? StartRematch() : UpdateUI_RematchBtn();
    ShowLateRewards();
  };
  match ? match->HandleADAndRate(showButtons) : showButtons();
}

void VSResultGroup1v1Ctr::DestroyPage() {
  isRevealOver_ = false;  // a late answer of the opponent must not use the destroyed page
  if (page_) page_->node().destroy();
}

void VSResultGroup1v1Ctr::HideOver() {
  DestroyPage();
  DoTweenAnimationPanel::HideOver();
}
void VSResultGroup1v1Ctr::ForceHide() {
  computerRefusal_.kill();
  FoundMatch::ClearScreen(*this);
  DestroyPage();
  DoTweenAnimationPanel::ForceHide();
}

bool VSResultGroup1v1Ctr::IOnBackHide() {
  if (!isRevealOver_ || IsAgreed()) return false;
  if (IsTourContinuing()) {
    ReturnToBracket();
    return false;  // stays on the stack until the bracket replaces it
  }
  if (PData().isTour) PData().tourState = PoolData::TOURSTATE_NONE;
  isRevealOver_ = false;
  computerRefusal_.kill();
  FoundMatch::ClearScreen(*this);
  // RUNNING: one of the players has requested a rematch, and the other has not answered yet.
  const ReMatchState state = std::exchange(NData().rematchState, ReMatchState::NONE);
  if (state == ReMatchState::RUNNING) NetMgr::Instance().AcceptChallenge(/*is_accept=*/false);
  oppoWantsRematch_ = oppoRefused_ = false;
  NetMgr::Instance().QuitRoomRequest(PData().contestType());
  constexpr float kFadeSeconds = 1;
  Timer::Start(*this, kFadeSeconds, [] { ChipPromotMgr::OnExitRoom(); });
  HideOut(kFadeSeconds);
  return true;
}

/// After a win, returns to the bracket by itself when the player has had time to read. Also waits until the
/// coins for a new level have fallen, because they would cover the bracket.
void VSResultGroup1v1Ctr::ReturnToBracketLater() {
  constexpr double kReadingSeconds = 4;
  constexpr float kPollSeconds = 0.2f;
  if (std::exchange(NData().winData.isValid, false)) {  // the server has sent the rewards late
    page_->UpdateExp();
    return ShowNewLevelDlg([this] { ReturnToBracketLater(); });
  }
  const auto* effects = scenes().first<EffectPanelCtr>();
  if (clockNow().game < openedAt_ + kReadingSeconds || (effects && effects->IsCoinEffectPlaying()))
    after(*page_, kPollSeconds, [this] { ReturnToBracketLater(); });
  else
    ReturnToBracket();
}

void VSResultGroup1v1Ctr::ReturnToBracket() {
  isRevealOver_ = false;
  Delegate_OnHideOver = [this] {
    MenuSceneCtr::Instance().RemovePanel(this);
    // After a lost connection, the next match may have begun already.
    if (!GameMgr::Instance().IsInMenu()) return;
    auto& bracket = MenuPanelCtr::Instance().ShowTourVsMatchPanel();
    bracket.BackEnter(PData().isWin);
    // A login since the end of the match may have shown that the tournament is over.
    if (PData().loseConnectInTour) bracket.TourIsOver();
  };
  HideOut(/*duration=*/1);
}

// ---- rematch

void VSResultGroup1v1Ctr::UpdateUI_RematchBtn() {
  using Buttons = ResultPage::Buttons;
  const bool isRematchPossible = CanRematch() && !oppoRefused_;
  page_->ShowButtons(!isRematchPossible  ? Buttons::OnlyBack
                     : oppoWantsRematch_ ? Buttons::Answer
                                         : Buttons::Rematch);
  if (isRematchPossible && oppoWantsRematch_) page_->oppoTalk->Talk(Dsp::WANTREMATCH);
  if (oppoRefused_ && CanRematch()) page_->oppoTalk->Talk(Dsp::CANNOTREMATCH);
}

void VSResultGroup1v1Ctr::OnRematch() {
  if (IsAgreed()) return;  // a request would reset the match that was found
  page_->selfTalk->Talk(Dsp::WANTREMATCH);
  if (!PData().isOpponentAI) return NetMgr::Instance().Rematch();
  constexpr float kThinkingSeconds = 3;
  computerRefusal_.kill();
  computerRefusal_ =
      after(*this, kThinkingSeconds, [this] { OnNetResponse_RematchAccpet(/*accept=*/false); });
}

void VSResultGroup1v1Ctr::AnswerRematch(bool accept) {
  NetMgr::Instance().AcceptChallenge(accept);
  NData().rematchState = ReMatchState::NONE;
  oppoWantsRematch_ = accept;  // so that a repeated request doesn't show the buttons again
  page_->selfTalk->Talk(accept ? Dsp::WANTREMATCH : Dsp::CANNOTREMATCH);
  page_->ShowButtons(accept ? ResultPage::Buttons::Accepted : ResultPage::Buttons::OnlyBack);
}

/// The request may arrive while the winner still sees the table. Then the result screen shows it.
void VSResultGroup1v1Ctr::OnNetResponse_RematchRequest() {
  if (IsAgreed()) return;
  const bool isAtTable = GameMgr::Instance().IsInPlay() && PData().isNetVs;
  if ((!m_IsVisible && !isAtTable) || IsHiding() || !CanRematch())
    return NetMgr::Instance().AcceptChallenge(/*is_accept=*/false);
  const bool isRepeated = std::exchange(oppoWantsRematch_, true);
  NData().rematchState = ReMatchState::RUNNING;
  if (!isRevealOver_) return;
  // An impatient opponent taps again and again. The buttons are there already, and showing them again would
  // ignore the player's tap at this moment.
  isRepeated ? page_->oppoTalk->Talk(Dsp::WANTREMATCH) : UpdateUI_RematchBtn();
}

void VSResultGroup1v1Ctr::OnNetResponse_RematchAccpet(bool accept) {
  if (accept) return;
  oppoRefused_ = true;
  oppoWantsRematch_ = false;
  NData().rematchState = ReMatchState::FAILED;
  if (isRevealOver_) UpdateUI_RematchBtn();
}

/// Shows the opponent's message, then starts the match.
void VSResultGroup1v1Ctr::StartRematch() {
  constexpr float kMessageSeconds = 0.8f;
  if (page_) page_->oppoTalk->Talk(Dsp::WANTREMATCH);
  after(*this, kMessageSeconds, [] { FoundMatch::Start(); });
}
