#pragma once
#include "ui/panel/AnimationPanel.h"
#include "ui/panel/PanelAnim.h"

/// A screen or group that fades in and out, or moves between two positions. The first show and hide create
/// the animations. Later calls keep the first durations.
class DoTweenAnimationPanel : public AnimationPanel {
 public:
  FIELDS(AnimationPanel, startPot, endPot, startAlpha, endAlpha)

  Vec3 startPot{0, 200, 0};  ///< position when shown
  Vec3 endPot{0, 280, 0};    ///< position when hidden
  float startAlpha = 0;      ///< alpha when hidden; the positions are named the other way round
  float endAlpha = 1;        ///< alpha when shown

  /// Called once when this dialog has closed. Set by the code that opens it. Only a `DlgPanel` calls it.
  Callback callBack_HideOver;

  virtual void ShowIn(float duration);
  virtual void HideOut(float duration);
  bool IOnBackHide() override;
  void HideOver() override;
  void ForceHide() override;
  /// Called by the close button: closes this panel, even if another panel is on top or the back key is
  /// blocked.
  virtual void OnClose();

  virtual bool IsHiding() const { return hide_.Playing(); }
  bool IsOpen() const { return M_IsVisible() && !IsHiding(); }  ///< visible, and not closing
  /// Returns whether the dialog shows 3D objects with cameras of its own. Dialogs below it must be drawn
  /// before them.
  virtual bool HasCameras() const { return false; }

 protected:
  // ---- parts of show and hide animations: all except `ScaleTo` set their start values at once
  Tween MoveIn(float duration);
  Tween MoveOut(float duration);
  Tween FadeIn(float duration);  ///< an empty tween if the node has no widget or panel
  Tween FadeOut(float duration);
  Tween ScaleTo(Node& node, float end, float duration);

  /// Starts the show or hide animation. `build` creates it on first use. If a hide is still running, a show
  /// ends it first.
  void PlayShow(const std::function<Sequence()>& build);
  void PlayHide(const std::function<Sequence()>& build);
  /// The two usual pairs of animations: the whole panel fades, or its content also pops in and out.
  void PlayFadeIn(float duration);
  void PlayFadeOut(float duration);
  void PlayPopIn(Node& content, float duration);
  void PlayPopOut(Node& content, float duration);
  /// Stops a show that is still running. Call before you set positions directly: the animation would change
  /// them again.
  void StopShow() { show_.Stop(); }
  /// Closes this panel, even if another panel is on top or the back key is blocked.
  void CloseThis();

 private:
  Tween Fade(float from, float to, float duration);
  PanelAnim show_, hide_;
};
