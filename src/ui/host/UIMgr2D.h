#pragma once
#include <vector>

#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/RootView.h"

/// Root of the 2D interface of the game scene: finds its big parts, initialises them once, and refreshes them
/// when the player's things or the data tables change.
class UIMgr2D : public Component {
 public:
  FIELDS(Component, dlgPanelCtr, eventShieldPanel)

  Ref<DlgPanelCtr> dlgPanelCtr;
  Ref<Node> eventShieldPanel;

  static UIMgr2D& Instance();
  static bool Exists();

  /// A part of the interface by its type (MenuPanelCtr, PlayPanelCtr, InfPanelCtr ...); null when it does not
  /// exist.
  template <class T>
  T* get() const {
    return node().below<T>();
  }

  void Create() override;
  void Init();     ///< once, when the scene has loaded
  void ReInit();   ///< after a login
  void Release();  ///< logout
  void UpdateUI_Menu();
  void UpdateUI_Out();
  void HideAllViews();  ///< every part's `HideForMenu`
  bool CanOnBack() const;
  void ShowShield(bool shown);
  /// A full screen covers what lies beneath, or does no longer.
  void Cover(bool covers);

 private:
  std::vector<RootView*> Views() const;  // in order of initialisation
  int covers_ = 0;
};
