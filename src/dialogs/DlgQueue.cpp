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
    ran_ = false;
  });
}

void DlgQueue::Clear() {
  followUps_.clear();
  greetings_.clear();
}

void DlgQueue::Put(const Alive& owner, std::function<Shown()> open, bool follows) {
  (follows ? followUps_ : greetings_).push_back({owner.life(), std::move(open)});
}

/// An open operation dialog during a match means that the player has made the request in this match.
bool DlgQueue::HasStartedNextMatch() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  return FoundMatch::IsInMatch() && !(dialogs && dialogs->visible<OperationResponseDlgCtr>());
}

/// The screen is cleared for a search or a match. Follow-ups that still wait would cover it, so they wait for
/// the menu from now on, before the greetings.
void DlgQueue::HideForMenu() {
  greetings_.insert(greetings_.begin(), std::make_move_iterator(followUps_.begin()),
                    std::make_move_iterator(followUps_.end()));
  followUps_.clear();
}

bool DlgQueue::IsBusy() {
  auto* queue = scenes().first<DlgQueue>();
  return queue && (queue->current_ || !queue->followUps_.empty() || !queue->greetings_.empty());
}

bool DlgQueue::HasFollowUps() {
  auto* queue = scenes().first<DlgQueue>();
  return queue && (queue->current_ || !queue->followUps_.empty());
}

std::deque<DlgQueue::Entry>* DlgQueue::Next() {
  for (auto* waiting : {&followUps_, &greetings_})
    std::erase_if(*waiting, [](const Entry& entry) { return !*entry.owner; });
  if (!followUps_.empty()) return &followUps_;
  return greetings_.empty() ? nullptr : &greetings_;
}

/// Checks in each frame instead of waiting for a callback, because a dialog that is hidden by force calls
/// none. Runs after the dialogs' updates, so that the next dialog takes over the light within the same frame.
void DlgQueue::LateUpdate(float) {
  GameMgr& game = GameMgr::Instance();
  while (!current_) {
    auto* waiting = Next();
    if (!waiting) {
      if (std::exchange(ran_, false)) onEmpty.Invoke();
      return;
    }
    if (waiting == &greetings_ && Script::isPlaying && !greetsInScripts) return;
    DlgPanelCtr& dialogs = *DlgPanelCtr::Instance();
    // While the game loads there is no scene yet, and without a scene the back key can't close a dialog.
    const bool here =
        game.M_CurSceneCtr() && (game.IsInMenu() || (game.IsInPlay() && waiting == &followUps_));
    if (!here || !dialogs.CanOnBack() || dialogs.visible<OperationResponseDlgCtr>() ||
        dialogs.visible<FreeBonusDlgCtr>() || !game.M_UIEventEnable() || game.IsTutorialing())
      return;
    if (waiting == &greetings_ && FoundMatch::IsShown()) return;  // the next match would close it too early
    const auto open = std::move(waiting->front().open);
    waiting->pop_front();
    ran_ = true;
    current_ = open();
  }
}
