#pragma once
#include <functional>

#include "engine/scene/Node.h"

/// If the node is inactive, activates it, and shows or hides all nodes below it as their layout does.
void ShowAsInLayout(Node& node);

/// Base class of all screens, groups, pages and dialogs. The scene controllers keep the open panels on a
/// stack, and hide or show them when the player goes back.
class BasePanel : public Component {
 public:
  using Callback = std::function<void()>;

  /// Called once, when the next show or hide is over. The callback may set a new callback.
  Callback Delegate_OnShowOver, Delegate_OnHideOver;

  /// True from `IShow` until the end of the hide. Dialogs that open with `DoTweenAnimationPanel::ShowIn` set
  /// only `M_IsVisible`.
  bool M_Showing() const { return m_Showing; }
  /// True from `Appear` until the end of the hide. `IShow` doesn't set it.
  bool M_IsVisible() const { return m_IsVisible; }
  /// Only clears the flags.
  void SetNotVisible() {
    m_Showing = false;
    SetVisible(false);
  }
  /// Lets the next `IShow` work even if the panel is already open.
  void AllowShowAgain() { m_CanShowingRepeated = true; }

  /// Shows the panel. Returns false if it is already open.
  virtual bool IShow(bool animation) { return true; }
  /// Hides the panel. Always returns true.
  virtual bool IHide(bool animation) { return true; }
  /// Called when the player goes back from this panel. Returns false if the panel refuses to close.
  virtual bool IOnBackHide() {
    IHide(/*animation=*/true);
    return true;
  }
  /// Called when the panel above has closed, if this panel was hidden meanwhile.
  virtual void IOnBackShow() { IShow(/*animation=*/true); }
  /// Returns false while this panel slides in: no other screen may open then.
  virtual bool CanNextPanelShow() { return true; }
  /// Hides the panel at once, without animation or callbacks.
  virtual void ForceHide();
  virtual void ShowOver() {}
  virtual void HideOver() {}
  /// Called while the panel is open, when the player's items or a data table have changed. Fills the panel
  /// again.
  virtual void Refresh() {}
  /// False for a panel that is only a part of a screen. The log doesn't mention it.
  virtual bool IsScreen() const { return true; }

  void SetParent(Node& parent);
  std::function<void()> onAppear;  ///< set by DlgPanelCtr, which puts the panel on top

 protected:
  /// Puts this panel on the stack of the current scene, so that the back key closes it.
  void PushToStack();
  /// Activates the panel and marks it as visible.
  void Appear();
  /// Call when the panel starts to close: touches no longer reach its buttons, and soon reach the screen
  /// behind it.
  void ReleaseTouches();
  void SetVisible(bool visible);  ///< only sets the flag, and logs the change
  /// Clears the callback, then calls it, because it often sets a new callback.
  static void ClearAndCall(Callback& slot);

  bool m_Showing = false, m_IsVisible = false, m_CanShowingRepeated = false;
};
