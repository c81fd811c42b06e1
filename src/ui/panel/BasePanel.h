#pragma once
#include <functional>

#include "engine/scene/Node.h"

/// Shows a screen: what lies below comes back too, but for what its layout hides.
void ShowAsLaidOut(Node& node);

/// Root of every screen, group, page and dialog. The scene controllers keep the open ones on a stack and ask
/// them to hide or show again when the player goes back.
class BasePanel : public Component {
 public:
  using Callback = std::function<void()>;

  /// Called once when the next show or hide is over. A callback may set the next one.
  Callback Delegate_OnShowOver, Delegate_OnHideOver;

  bool M_Showing() const { return m_Showing; }
  /// Open on the screen, from its show until its hide is over.
  bool M_IsVisible() const { return m_IsVisible; }
  void SetNotVisible() { SetVisible(m_Showing = false); }  ///< flags only
  void AllowShowAgain() { m_CanShowingRepeated = true; }   ///< lets one more `IShow` through while showing

  virtual bool IShow(bool animation) { return true; }
  virtual bool IHide(bool animation) { return true; }
  /// The player went back from this panel. False: it refuses to close.
  virtual bool IOnBackHide() {
    IHide(true);
    return true;
  }
  /// The panel above has gone.
  virtual void IOnBackShow() { IShow(true); }
  virtual bool CanNextPanelShow() { return true; }
  /// Gone at once: no animation, no callbacks.
  virtual void ForceHide();
  virtual void ShowOver() {}
  virtual void HideOver() {}
  /// The player's things or a data table changed: fills again what shows them. Called while it is open.
  virtual void Refresh() {}
  /// False: only a part of one. The log leaves it out.
  virtual bool IsScreen() const { return true; }

  void SetParent(Node& parent);
  std::function<void()> onAppear;  ///< the dialog host's: it puts what opens on top

 protected:
  /// On the stack of the current scene: the back key then means this panel.
  void ToStack();
  /// The one place that switches a panel on and marks it visible.
  void Appear();
  /// It begins to close: it takes no press any more, and soon covers nothing.
  void Recede();
  void SetVisible(bool visible);  ///< flag only
  /// Takes the callback out of its slot, then calls it: it often sets the next one.
  static void RunOnce(Callback& slot);

  bool m_Showing = false, m_IsVisible = false, m_CanShowingRepeated = false;
};
