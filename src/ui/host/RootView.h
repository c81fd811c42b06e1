#pragma once

/// What the 2D UI manager asks of the big parts of the interface. Whoever is one (menu, HUD, shop, overlay, a
/// feature's page) stands in the scene and is found there; the manager lists nobody by name.
class RootView {
 public:
  virtual ~RootView() = default;
  /// Once, when the scene has loaded. Lower numbers first: menu 0, info 1, shop 2, dialogs 3, HUD 4, effects
  /// 5, pages 6, what waits to be told 7.
  virtual int InitOrder() const { return 6; }
  virtual void InitView() {}
  virtual void ReInit() {}                              ///< after each login
  virtual void UpdateUI_Out() {}                        ///< coins, gems, items or a data table changed
  virtual bool InMenuRefresh() const { return false; }  ///< also refreshed by the menu's own, smaller refresh
  virtual void HideForMenu() {}  ///< the menu clears the screen: gone at once, if it ever was loaded
  virtual void ReleaseView() {}  ///< logout
  /// A full screen lies over everything, or does no longer: what cannot be seen may rest.
  virtual void OnCovered(bool covered) {}
  virtual bool CanOnBack() const { return true; }
};
