#pragma once
#include <vector>

#include "ui/GameState.h"
#include "ui/panel/BasePanel.h"

/// Controls one scene, such as the menu or the match, and keeps its open panels on a stack, the last on top.
class SceneCtr : public Component {
 public:
  virtual SceneState Kind() const = 0;
  virtual void Enter() {}
  virtual void Exit() {}
  virtual void OnResume() {}
  virtual void OnPause() {}
  virtual void OnDisConnect() {}
  /// Goes back by one screen. Called by the back key and by the back buttons of the menu.
  virtual void OnBack() {}
  // Only for the match scene.
  virtual void StartGame() {}
  virtual void ResumeGame() {}  ///< continues an interrupted match
  // Only for the menu scene: these open it, but with another screen than the home screen.
  virtual void EnterResultScreen() {}  ///< shows the result of the online match
  /// Shows the tournament's bracket. Called when the server has found the opponents although the player had
  /// just pressed "Back".
  virtual void EnterTourBracket() {}
  /// Enters the match in NetData::playGameStateData. Called when the next tournament round began while the
  /// player was away.
  virtual void EnterToResumeMatch() {}

  // ---- open panels
  /// Removes a panel from any position of the stack and hides it. If the panel refuses to close, it goes back
  /// on top.
  virtual void ClosePanel(BasePanel& panel);
  virtual bool CanNextPanelShow();
  BasePanel* CurPanel() const;
  /// Ignored when the panel is already on top.
  void AddPanel(BasePanel* panel);
  /// Removes the top panel from the stack and returns it; null if there is none.
  BasePanel* RemovePanel();
  /// Removes this panel from the stack; if the stack contains it several times, only the lowest entry.
  bool RemovePanel(BasePanel* panel);
  /// Removes every entry of this panel, and returns whether there was one. Call when the panel closes: if it
  /// was opened again above another panel, the entry below would lead back to a hidden panel.
  bool RemoveAllOf(BasePanel* panel);
  size_t PanelCount() const;
  /// Empties the stack and marks its panels as not visible, but doesn't hide them.
  void ClearPanels();
  void ClearAndHideAllPanel();

 protected:
  /// The panel that `RemovePanel()` or, in a match, `ClosePanel` removed last, until another panel is added.
  /// The back key does nothing until this panel has closed.
  Ref<BasePanel> hidePanel;

 private:
  /// Returns the stack, without panels that have been destroyed.
  std::vector<Ref<BasePanel>> OpenPanels() const;
  mutable std::vector<Ref<BasePanel>> panels;  // the last is on top
};
