#pragma once

/// A main part of the user interface: the menu, the HUD, the shop, an overlay or the page of a feature.
/// `UIMgr2D` finds all of them in the scene and calls these functions.
class RootView {
 public:
  virtual ~RootView() = default;
  /// The order of all calls. Parts with a lower number come first: the menu 0, general tips 1, dialogs 3, the
  /// HUD 4, all others 6, the queue of waiting dialogs 7.
  virtual int InitOrder() const { return 6; }
  /// Called once, when the scene has loaded, or when the dialog has loaded that contains this part.
  virtual void InitView() {}
  virtual void ReInit() {}                                    ///< after each login
  virtual void UpdateUI_Out() {}                              ///< coins, gems, items or a data table changed
  virtual bool IsRefreshedWithMenu() const { return false; }  ///< `UpdateUI_Menu` refreshes this part, too
  virtual void HideAtOnce() {}   ///< called when the menu changes or a match opens
  virtual void ReleaseView() {}  ///< logout
  /// Called when a full screen covers everything, and again when it no longer does. What is covered can stop
  /// drawing.
  virtual void OnCovered(bool covered) {}
  /// Returns false while the back key must do nothing, for example while this part shows an ad.
  virtual bool CanOnBack() const { return true; }
};
