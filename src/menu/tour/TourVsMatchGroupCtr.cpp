#include "menu/tour/TourVsMatchGroupCtr.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "core/sound/SoundManager.h"
#include "core/util/NameInText.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/PData.h"
#include "data/match/RunningData.h"
#include "data/tables/play/VsModeData.h"
#include "dialogs/DlgQueue.h"
#include "engine/base/Loop.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "net/NetMgr.h"
#include "ui/FoundMatch.h"

namespace {
constexpr float kFlashSeconds = 1;
constexpr int kFlashes = 4;
constexpr float kMessageTimeout = 60;  // seconds without a message, after which the connection counts as lost

const TourRoomData& Room(int table) { return NData().tourData.tourRoomDatas[size_t(table)]; }
bool IsSelfAt(int table) { return Room(table).player1.isSelf || Room(table).player2.isSelf; }
/// Returns the player's last table in the bracket; -1: none.
int LastTable() {
  int table = kFinalTable;
  while (table >= 0 && !IsSelfAt(table)) --table;
  return table;
}
int NextTable(int table) { return kSecondRoundTable + table / 2; }
/// Returns the round, from 0, as in `PoolData::tourTurn`.
int RoundOf(int table) { return table == kFinalTable ? 2 : table >= kSecondRoundTable ? 1 : 0; }
}  // namespace

// ---- opening

void TourVsMatchGroupCtr::ShowIn(float duration) {
  hasFadedIn_ = false;
  DoTweenAnimationPanel::ShowIn(duration);
  FoundMatch::SetScreen(*this);
}

void TourVsMatchGroupCtr::ShowOver() {
  DoTweenAnimationPanel::ShowOver();
  hasFadedIn_ = true;
}

void TourVsMatchGroupCtr::FirstEnter() {
  // If a result has already arrived, it belongs to the first round, and `CheckResult` will count it.
  // Otherwise the bracket tells the round, because a player who was offline may return in a later round.
  PData().tourTurn = 0;
  if (!NData().outPlayWinData.isValid) PData().tourTurn = RoundOf(LastTable());
  Enter(/*hasWon=*/true);
}

void TourVsMatchGroupCtr::BackEnter(bool hasWon) {
  ++PData().tourTurn;
  Enter(hasWon);
}

void TourVsMatchGroupCtr::ResumeEnter(bool hasWon) {
  NData().matchState = MatchState::NONE;  // otherwise a match from before the reconnection could start
  // The login's answer includes all earlier results. Only the victory in the final may have arrived since
  // then.
  if (!NData().outPlayWinData.isTourChampion) NData().outPlayWinData = {};
  Enter(hasWon);
  // After a victory in the final, no match follows. So the player must be able to leave.
  if (hasWon && PData().tourTurn > RoundOf(kFinalTable)) SetItemVisible(backBtn.get(), true);
}

void TourVsMatchGroupCtr::Enter(bool hasWon) {
  PoolData& match = PData();
  Stop();
  match.tourState = PoolData::TOURSTATE_RUNNING;
  hasWon_ = hasWon;
  isOver_ = false;
  // Before the first round, there is no move to another table to show.
  step_ = match.tourTurn > 0 ? Step::Waiting : Step::Finished;
  secondsWithoutMessage_ = 0;
  cup->setText(match.vsModeData->m_Name);
  // After a victory, `tourTurn` is the next round, from 0. After a loss, it is the lost round, from 1.
  const int shownRound = hasWon ? match.tourTurn + 1 : match.tourTurn;
  round->setText(fmt::format("{} {}", Dsp::TOUR_ROUND, std::clamp(shownRound, 1, 3)));
  prize->setText(StrUtil::GetNumWithComma(match.GetWinCoin()));
  SetItemVisible(backBtn.get(), false);
  NetMgr::Instance().StartNextRound();  // does nothing until the next opponent has been found
  for (const auto& way : ways) {
    SetItemVisible(way, true);
    way->fillAmount = 0;
  }
  DrawBracket();
}

// ---- drawing

int TourVsMatchGroupCtr::OwnTable() const {
  const int table = LastTable();
  // After a victory, the bracket may not contain the player's next table yet.
  return !hasWon_ || RoundOf(table) == PData().tourTurn ? table : -1;
}

const TourRoomPlayer* TourVsMatchGroupCtr::Opponent() const {
  const int ownTable = hasWon_ && step_ == Step::Finished ? OwnTable() : -1;
  if (ownTable < 0) return nullptr;
  const TourRoomData& room = Room(ownTable);
  const TourRoomPlayer& other = room.player1.isSelf ? room.player2 : room.player1;
  return other.isValid ? &other : nullptr;
}

void TourVsMatchGroupCtr::DrawBracket() {
  using State = TourRoomCtr::State;
  // At the start only the first round is shown, and all its matches are about to begin.
  const bool isStart = PData().tourTurn == 0;
  const int next = hasWon_ && step_ != Step::Finished ? OwnTable() : -1;  // the player's face is moving there
  for (int id = 0; id <= kFinalTable; ++id) {
    const State stateAtStart = id < kSecondRoundTable ? State::Waiting : State::Empty;
    const State state = isStart ? stateAtStart : TourRoomCtr::StateOf(Room(id));
    TourRoomCtr& table = *tables[size_t(id)];
    table.Show(NData().tourData, id, state, /*withoutSelf=*/id == next && step_ != Step::Arriving);
    if (id == next && step_ == Step::Arriving)
      SetItemVisible(table.FindSelf(Room(id))->name, false);  // the animation would enlarge the name, too
    if (id == kFinalTable) break;
    // The line to the next table. `MoveToTable` fills the line of this player.
    Sprite& way = *ways[size_t(id)];
    const bool isOwnWay = next >= 0 && NextTable(id) == next && IsSelfAt(id);
    if (state == State::Over && way.fillAmount == 0 && !isOwnWay) {
      way.fillAmount = 0.01f;  // not 0, so that the next `DrawBracket` doesn't start again
      tween(*this, fill(way), 1.0f, 0.6f);
    }
  }
  ShowNews();
}

void TourVsMatchGroupCtr::ShowNews() {
  const TourRoomData& final = Room(kFinalTable);
  const int ownTable = OwnTable();
  if (isOver_) return news->setText(Dsp::REASULT_REASON_GAMEOVER);
  if (PData().tourTurn > 0 && TourRoomCtr::StateOf(final) == TourRoomCtr::State::Over) {
    const auto& champion =
        TourRoomCtr::WinnerOf(NData().tourData, kFinalTable) == 0 ? final.player1 : final.player2;
    return news->setText(NameInText(champion.name) + " is the champion!");
  }
  if (!hasWon_) return news->setText(step_ == Step::Finished ? "You lose" : "");
  if (ownTable < 0) return news->setText("");
  if (const auto* opponent = Opponent())
    return news->setText(fmt::format("You play {} next!", opponent->name));
  if (ownTable == kFinalTable) return news->setText("You are in the final!");
  // The player has reached this table by a victory, and the final was handled above.
  news->setText(step_ == Step::Finished ? "Who will be your next opponent?" : "You are in round 2!");
}

// ---- while the bracket is open

void TourVsMatchGroupCtr::Update(float) {
  if (!m_IsVisible || PData().tourState != PoolData::TOURSTATE_RUNNING) return;
  if (std::exchange(NData().tourData.isValid, false)) {
    // When the opponent is known, the match must begin before `kMessageTimeout`. So other messages don't
    // restart that time.
    if (!Opponent()) secondsWithoutMessage_ = 0;
    DrawBracket();
  }
  const int table = hasFadedIn_ ? OwnTable() : -1;  // the whole animation must be visible
  if (table >= 0 && step_ == Step::Waiting) {
    hasWon_ ? MoveToTable(table) : ShowLoss(table);
  } else if (table >= 0 && step_ == Step::Finished && hasWon_ && NData().MatchSuccess() &&
             !flash_.playing()) {
    FlashTable(table);
  }
  CheckResult();
  CorrectRound();
  secondsWithoutMessage_ += clockNow().realDt;
  if (secondsWithoutMessage_ > kMessageTimeout && !isOver_) {
    secondsWithoutMessage_ = 0;
    MenuSceneCtr::Instance().OnDisConnect();
  }
}

/// Called by each `Update`. When the server has paired the player, takes the round from the bracket. The
/// round that was counted here may be wrong, because a result doesn't say to which match it belongs.
void TourVsMatchGroupCtr::CorrectRound() {
  const int table = LastTable();
  if (!NData().MatchSuccess() || isOver_) return;
  const bool isBracketCurrent = NData().tourData.IsPlayerInRoom(table, PData().opponentData.id);
  if (!isBracketCurrent) return;  // the new bracket arrives after the opponent
  if (hasWon_ && RoundOf(table) == PData().tourTurn) return;
  PData().tourTurn = RoundOf(table);
  Enter(/*hasWon=*/true);
}

/// Fills the line to the next table with gold, then shows the player's face there.
void TourVsMatchGroupCtr::MoveToTable(int table) {
  constexpr float kLineSeconds = 0.55f, kFaceSeconds = 0.45f;
  step_ = Step::Moving;
  const int firstBelow = 2 * (table - kSecondRoundTable);  // the first of the two tables that lead there
  const int from = IsSelfAt(firstBelow + 1) ? firstBelow + 1 : firstBelow;
  Sprite& way = *ways[size_t(from)];
  SoundManager::Instance().PlaySound2D(SoundManager::coinLight_ID, 0.7f);
  move_ = sequence(*this);
  move_.append(tween(*this, fill(way), 1.0f, kLineSeconds).from(0.0f).ease(Ease::SineIn));
  move_.call([this, table] {
    step_ = Step::Arriving;
    DrawBracket();
    if (auto* self = tables[size_t(table)]->FindSelf(Room(table)))
      tween(*this, uniformScale(self->node()), 1.0f, kFaceSeconds).from(2.0f).ease(Ease::SineIn);
  });
  move_.wait(kFaceSeconds);
  move_.then([this, table] { CelebrateAt(table); });
}

/// Shows rays behind the player's face, then makes the trophy shine.
void TourVsMatchGroupCtr::CelebrateAt(int table) {
  step_ = Step::Finished;
  DrawBracket();
  const auto* self = tables[size_t(table)]->FindSelf(Room(table));
  const Vec3 position = self ? self->node().worldPosition() : tables[size_t(table)]->node().worldPosition();
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
  glow->node().setWorldPosition(position);
  SetItemVisible(glow, true);
  tween(*this, alpha(*glow), 0.5f, 1.2f).from(1.0f);
  tween(*this, uniformScale(glow->node()), 1.0f, 0.5f).from(0.4f).ease(Ease::BackOut);
  sparks->node().setWorldPosition(position);
  SetItemVisible(sparks, true);
  sparks->play();

  Sequence grow = sequence(*this);
  grow.wait(0.25f);
  grow.append(tween(*this, uniformScale(*trophy), 1.18f, 0.15f));
  grow.append(tween(*this, uniformScale(*trophy), 1.0f, 0.3f));
  SetItemVisible(glint, true);
  glint->setAlpha(0);
  Sequence shine = sequence(*this);
  shine.wait(0.25f);
  shine.append(tween(*this, alpha(*glint), 1.0f, 0.15f));
  shine.join(tween(*this, uniformScale(glint->node()), 1.3f, 0.15f).from(0.3f));
  shine.append(tween(*this, alpha(*glint), 0.0f, 0.5f));
}

/// Marks the player as the loser, then shows the back button.
void TourVsMatchGroupCtr::ShowLoss(int table) {
  step_ = Step::Moving;
  const auto onShown = [this] {
    step_ = Step::Finished;
    SetItemVisible(backBtn.get(), true);
    ShowNews();
  };
  auto* self = tables[size_t(table)]->FindSelf(Room(table));
  move_ = tween(*this, uniformScale(*self->out), 1.0f, 1.0f).from(2.0f).ease(Ease::SineIn).then(onShown);
}

// ---- the next match

void TourVsMatchGroupCtr::FlashTable(int table) {
  Sprite& light = *tables[size_t(table)]->light;
  SetItemVisible(&light, true);
  light.setAlpha(0.2f);
  flash_ = tween(*this, alpha(light), 1.0f, kFlashSeconds).from(0.2f).ease(Ease::SineIn).loops(kFlashes);
  flash_.then([this] { StartGame(); });
  SoundManager::Instance().PlaySound2D(SoundManager::match_success_ID);
}

void TourVsMatchGroupCtr::StartGame() {
  // Without a connection, the match starts after the next login.
  if (!NetMgr::Instance().IsConnected()) return;
  PData().tourState = PoolData::TOURSTATE_PAUSE;
  FoundMatch::Start();
}

/// Takes the result of a match that has ended before it began on this device, for example because a player
/// has left.
void TourVsMatchGroupCtr::CheckResult() {
  WinData& result = NData().outPlayWinData;
  if (NData().playGameStateData.isvalid) return;  // the player first returns to an interrupted match
  if (!std::exchange(result.isValid, false)) return;
  // A victory in the final always counts. Other results don't count after a loss, or when the tournament is
  // over.
  if (!result.isTourChampion && (!hasWon_ || isOver_)) return;
  PoolData& match = PData();
  match.CountResult(result.isWin, result.isTourChampion);
  if (!result.isTourChampion) return BackEnter(result.isWin);
  NData().winData.UpdateByOther(result);
  GameData::Instance().SetWinner(/*isSelf=*/true);
  const TourRoomData& room = Room(kFinalTable);
  const TourRoomPlayer& other = room.player1.isSelf ? room.player2 : room.player1;
  if (other.isValid) {
    match.opponetData_Tour = {};
    match.opponetData_Tour.name = other.name;
    match.opponetData_Tour.avatar_id = other.icon;
    match.opponetData_Tour.region = -1;  // unknown: the bracket contains no country
  }
  MenuSceneCtr::Instance().RemovePanel(this);
  ForceHide();
  MenuPanelCtr::Instance().OnVsResultGroup1v1CtrShow();
  SoundManager::Instance().PlaySound2D(SoundManager::win_ID);
}

// ---- leaving

void TourVsMatchGroupCtr::TourIsOver() {
  Stop();
  isOver_ = true;
  step_ = Step::Finished;
  hasWon_ = false;  // so that no other match begins
  SetItemVisible(backBtn.get(), true);
  ShowNews();
  FoundMatch::ClearScreen(*this);
  // If the server has sent a compensation, its dialogs open first. Then the bracket closes by itself.
  if (DlgQueue::IsBusy())
    DlgQueue::Add(*this, [this] {
      if (m_IsVisible && isOver_) OnBack();
    });
}

void TourVsMatchGroupCtr::OnBack() { MenuSceneCtr::Instance().OnBackButton(); }

bool TourVsMatchGroupCtr::IOnBackHide() {
  if (!backBtn->activeSelf()) return false;
  Stop();
  FoundMatch::ClearScreen(*this);
  PData().tourTurn = 0;
  PData().tourState = PoolData::TOURSTATE_NONE;
  NData().tourData.InitAll();
  NetMgr::Instance().MatchQuit();
  NData().matchState = MatchState::NONE;
  HideOut(/*duration=*/1);
  return true;
}

/// Stops the animations, so that they don't start a match: another match may have begun already.
void TourVsMatchGroupCtr::Stop() {
  move_.kill();
  flash_.kill();
  for (const auto& table : tables)
    if (table) SetItemVisible(table->light, false);
  SetItemVisible(glow, false);
}

void TourVsMatchGroupCtr::ForceHide() {
  Stop();
  FoundMatch::ClearScreen(*this);
  DoTweenAnimationPanel::ForceHide();
}
