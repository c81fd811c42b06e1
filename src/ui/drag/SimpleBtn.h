/*
 * Forwards press, release and click to optional callbacks, and ignores them while `isEnable` is
 * false.
 */
#pragma once
#include <functional>

#include "engine/scene/Component.h"

/// A simple button with three callbacks.
class SimpleBtn : public Component {
 public:
  using Callback = std::function<void()>;
  Callback Callback_TouchDown, Callback_TouchUp, Callback_Click;
  bool isEnable = true;

  virtual void OnTouchDown() { CallIfSet(Callback_TouchDown); }
  virtual void OnTouchUp() { CallIfSet(Callback_TouchUp); }
  void OnPress(bool down) override {
    if (isEnable) down ? OnTouchDown() : OnTouchUp();
  }
  void OnClick() override {
    if (isEnable) CallIfSet(Callback_Click);
  }

 private:
  static void CallIfSet(const Callback& callback) {
    // Calling an empty `std::function` would throw, so a callback may stay unset.
    if (callback) callback();
  }
};
