#pragma once
#include "ui/panel/AnimationPanel.h"
#include "ui/panel/PanelAnim.h"

/// A screen or group that fades in and out, or moves between two places. Its animations are built on the
/// first show and hide; later calls keep the first lengths.
class DoTweenAnimationPanel : public AnimationPanel {
 public:
  FIELDS(AnimationPanel, startPot, endPot, startAlpha, endAlpha)

  Vec3 startPot{0, 200, 0};  ///< where it stands when shown
  Vec3 endPot{0, 280, 0};    ///< where it waits when hidden
  float startAlpha = 0, endAlpha = 1;

  /// What a caller wants done when this dialog has closed; once. Only dialogs run it.
  Callback callBack_HideOver;

  virtual void ShowIn(float duration);
  virtual void HideOut(float duration);
  bool IOnBackHide() override;
  void HideOver() override;
  void ForceHide() override;
  /// The close button: closes this one, whatever else is open and lets the back key rest.
  virtual void OnClose();

  virtual bool Hiding() const { return hide_.Playing(); }
  bool IsOpen() const { return M_IsVisible() && !Hiding(); }  ///< and not on its way out
  /// It stands in 3D, seen by cameras of its own: what lies below it has to be drawn before them.
  virtual bool HasCameras() const { return false; }

 protected:
  // ---- members of show and hide animations; the start value is set at once
  Tween MoveIn(float duration);
  Tween MoveOut(float duration);
  Tween FadeIn(float duration);  ///< no tween without a widget or panel on the node
  Tween FadeOut(float duration);
  Tween ScaleTo(Node& node, float end, float duration);

  /// Starts the show or hide animation; `build` makes it on the first use. A show first ends a hide that
  /// still runs.
  void PlayShow(const std::function<Sequence()>& build);
  void PlayHide(const std::function<Sequence()>& build);
  /// The two usual pairs: the whole panel fades, or its content also springs open and shut.
  void PlayFadeIn(float duration);
  void PlayFadeOut(float duration);
  void PlayPopIn(Node& content, float duration);
  void PlayPopOut(Node& content, float duration);
  /// Where things are put in their places at once, a show that still runs would move them again.
  void StopShow() { show_.Stop(); }
  /// Hides this panel, wherever it is on the stack and whatever the back key may do now.
  void CloseThis();

 private:
  Tween Fade(float from, float to, float duration);
  PanelAnim show_, hide_;
};
