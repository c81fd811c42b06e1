#pragma once
#include <vector>

#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/RootView.h"

/// Root of the 2D user interface: finds its main parts (`RootView`), initialises them once, and refreshes
/// them when the player's items or the data tables change.
class UIMgr2D : public Component {
 public:
  FIELDS(Component, dlgPanelCtr, eventShieldPanel)

  Ref<DlgPanelCtr> dlgPanelCtr;
  Ref<Node> eventShieldPanel;

  static UIMgr2D& Instance();
  static bool Exists();

  /// Returns a part of the user interface by its type (MenuPanelCtr, PlayPanelCtr, InfPanelCtr ...); null if
  /// it doesn't exist.
  template <class T>
  T* get() const {
    return node().below<T>();
  }

  void Create() override;
  void Init();           ///< once, when the scene has loaded
  void ReInit();         ///< after a login
  void Release();        ///< logout
  void UpdateUI_Menu();  ///< refreshes only the menu and the open dialogs
  void UpdateUI_Out();   ///< refreshes all parts
  void HideAllViews();   ///< calls `HideAtOnce` of every part
  /// Returns whether the back key may act. Doesn't include the dialogs: see `DlgPanelCtr::CanOnBack`.
  bool CanOnBack() const;
  void SetTouchesBlocked(bool blocked);  ///< by a shield over the whole screen
  /// Call with true when a full screen covers everything below it, and with false when it no longer does.
  /// Several screens may do so at the same time.
  void SetCovered(bool isCovered);

 private:
  std::vector<RootView*> Views() const;  // in order of initialisation
  int coveringScreenCount_ = 0;
};
