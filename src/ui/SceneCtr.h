#pragma once
#include <vector>

#include "ui/GameState.h"
#include "ui/panel/BasePanel.h"

/// Controls one scene (menu, play, animation) and keeps its open panels on a stack, the last on top.
class SceneCtr : public Component {
 public:
  virtual SceneState Kind() const = 0;
  virtual void Enter() {}
  virtual void Exit() {}
  virtual void OnResume() {}
  virtual void OnPause() {}
  virtual void OnDisConnect() {}
  /// The back key, and the close buttons of dialogs.
  virtual void OnBack() {}
  // What only a match's scene does.
  virtual void StartGame() {}
  virtual void ResumeGame() {}  ///< takes an interrupted match up again
  // What only the menu's does.
  virtual void EnterResult() {}    ///< of the online match whose table is left now
  virtual void EnterTour() {}      ///< a tournament that was paired although the player has gone back
  virtual void EnterLastGame() {}  ///< this one is over, another runs: NetData::playGameStateData
  /// Takes a panel off the stack, wherever it is, and hides it; one that refuses comes back on top.
  virtual void ClosePanel(BasePanel& panel);
  virtual bool CanNextPanelShow();

  BasePanel* CurPanel() const;
  /// Ignored when the panel is already on top.
  void AddPanel(BasePanel* panel);
  /// Takes the top panel off; null when there is none.
  BasePanel* RemovePanel();
  /// Takes the first entry of this panel off.
  bool RemovePanel(BasePanel* panel);
  size_t PanelCount() const;
  /// Empties the stack and clears the panels' flags; on the screen nothing changes.
  void ClearPanels();
  void ClearAndHideAllPanel();

 protected:
  /// The panel taken off last, until another comes: going back waits until it has gone.
  Ref<BasePanel> hidePanel;

 private:
  std::vector<Ref<BasePanel>> Live() const;
  mutable std::vector<Ref<BasePanel>> panels;
};
