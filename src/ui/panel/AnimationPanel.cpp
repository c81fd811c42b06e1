/*
 * Plays the panel's tweens or skips them, and reports the end through the callbacks of BasePanel.
 * `m_Showing` stays true while the hide animation runs, so IShow is refused until HideOver unless
 * AllowShowAgain was called.
 */
#include "ui/panel/AnimationPanel.h"

bool AnimationPanel::IShow(bool animation) {
  if (m_Showing && !m_CanShowingRepeated) return false;
  SetItemVisible(&node(), true);
  if (!animation)
    ShowOver();
  else if (auto* tweens = node().get<TweenGroup>())
    tweens->play(0, /*forward=*/true, [this] { ShowOver(); });
  m_Showing = true;
  m_CanShowingRepeated = false;
  return true;
}

bool AnimationPanel::IHide(bool animation) {
  if (!animation) {
    SetItemVisible(&node(), false);
    HideOver();
  } else if (auto* tweens = node().get<TweenGroup>()) {
    tweens->play(1, /*forward=*/true, [this] { HideOver(); });
  }
  return true;
}

void AnimationPanel::HideOver() {
  m_Showing = false;
  ClearAndCall(Delegate_OnHideOver);
}
