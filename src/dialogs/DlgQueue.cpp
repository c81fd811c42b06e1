#include "dialogs/DlgQueue.h"

#include <iterator>
#include <utility>

#include "core/module/GlobalEvent.h"
#include "dialogs/bonus/FreeBonusDlgCtr.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "ui/FoundMatch.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"

void DlgQueue::Create() {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] {
    Clear();
    hasRunStep_ = false;
  });
}

void DlgQueue::Clear() {
  followUps_.clear();
  menuSteps_.clear();
}

void DlgQueue::Push(const Alive& owner, std::function<Opened()> open, bool isFollowUp) {
  (isFollowUp ? followUps_ : menuSteps_).push_back({owner.aliveFlag(), std::move(open)});
}

/// Returns true during a search or a match, unless `OperationResponseDlgCtr` is open. The start of a match
/// closes all dialogs. So if that dialog is open, its request was sent after the start.
bool DlgQueue::HasStartedNextMatch() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  return FoundMatch::IsInMatch() && !(dialogs && dialogs->isVisible<OperationResponseDlgCtr>());
}

/// Called when a match begins or the menu changes. Follow-ups that still wait would cover the new screen. So
/// they move to the menu's steps, before all others.
void DlgQueue::HideAtOnce() {
  menuSteps_.insert(menuSteps_.begin(), std::make_move_iterator(followUps_.begin()),
                    std::make_move_iterator(followUps_.end()));
  followUps_.clear();
}

bool DlgQueue::IsBusy() {
  auto* queue = scenes().first<DlgQueue>();
  return queue && (queue->current_ || !queue->followUps_.empty() || !queue->menuSteps_.empty());
}

bool DlgQueue::HasFollowUpDialogs() {
  auto* queue = scenes().first<DlgQueue>();
  return queue && (queue->current_ || !queue->followUps_.empty());
}

std::deque<DlgQueue::Entry>* DlgQueue::NextList() {
  for (auto* list : {&followUps_, &menuSteps_})
    std::erase_if(*list, [](const Entry& entry) { return !*entry.owner; });
  if (!followUps_.empty()) return &followUps_;
  return menuSteps_.empty() ? nullptr : &menuSteps_;
}

/// Opens the next dialog when the current dialog has closed. Checks this in each frame, because `ForceHide`
/// runs no callback. Runs after the updates of the dialogs, so that the next dialog opens in the same frame.
/// If both are reward dialogs, the light then stays on between them (see `RewardStageDlg`).
void DlgQueue::LateUpdate(float) {
  GameMgr& game = GameMgr::Instance();
  while (!current_) {
    // The next step or the menu's greeting may open a screen by its link. That does nothing while another
    // screen is still sliding in.
    if (!GameMgr::CanNextPanelShow()) return;
    auto* list = NextList();
    if (!list) {
      if (std::exchange(hasRunStep_, false)) onEmpty.Invoke();
      return;
    }
    if (list == &menuSteps_ && Script::isPlaying && !opensNewsInScripts) return;
    DlgPanelCtr& dialogs = *DlgPanelCtr::Instance();
    // While the game loads there is no scene yet, and without a scene the back key can't close a dialog.
    const bool isSceneReady =
        game.M_CurSceneCtr() && (game.IsInMenu() || (game.IsInPlay() && list == &followUps_));
    if (!isSceneReady || !dialogs.CanOnBack() || dialogs.isVisible<OperationResponseDlgCtr>() ||
        dialogs.isVisible<FreeBonusDlgCtr>() || !game.M_UIEventEnable() || game.IsTutorialing())
      return;
    if (list == &menuSteps_ && FoundMatch::HasScreen()) return;  // the next match would close it too early
    const auto open = std::move(list->front().open);
    list->pop_front();
    hasRunStep_ = true;
    current_ = open();
  }
}
