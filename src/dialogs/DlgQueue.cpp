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

/// Whoever buys something during a match still sees its dialog.
bool DlgQueue::HasStartedNextMatch() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  return FoundMatch::IsInMatch() && !(dialogs && dialogs->visible<OperationResponseDlgCtr>());
}

/// What is still to come would lie over the search or the match that has swept the rest away.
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

/// Looks each step instead of waiting for a call: a dialog that was hidden by force never stops the rest.
/// Late in the step, so that from one dialog to the next no picture is without light.
void DlgQueue::LateUpdate(float) {
  GameMgr& game = GameMgr::Instance();
  while (!current_) {
    auto* waiting = Next();
    if (!waiting) {
      if (std::exchange(ran_, false)) onEmpty.Invoke();
      return;
    }
    if (waiting == &greetings_ && Script::drives && !greetsInScripts) return;
    DlgPanelCtr& dialogs = *DlgPanelCtr::Instance();
    // While the game loads there is no scene yet whose back key could close it.
    const bool here =
        game.M_CurSceneCtr() && (game.IsInMenu() || (game.IsInPlay() && waiting == &followUps_));
    if (!here || !dialogs.CanOnBack() || dialogs.visible<OperationResponseDlgCtr>() ||
        dialogs.visible<FreeBonusDlgCtr>() || !game.M_UIEventEnable() || game.IsTutorialing())
      return;
    if (waiting == &greetings_ && FoundMatch::IsShown()) return;  // the next match would sweep it away unread
    const auto open = std::move(waiting->front().open);
    waiting->pop_front();
    ran_ = true;
    current_ = open();
  }
}
