#pragma once
#include "engine/base/Loop.h"
#include "engine/ui/Widget.h"

/// A timer in real time.
class FlexibleRealTimeRegulator {
 public:
  void ResetPeriodTime(float waitTime) {
    m_dWaitTime = waitTime;
    ReEnableRegulator();
  }
  void ReEnableRegulator() {
    m_dStartTime = clockNow().real;
    enable = true;
  }
  void DisableRegulator() { enable = false; }
  bool IsTimeEnd() const { return enable && clockNow().real - m_dStartTime >= m_dWaitTime; }

 private:
  double m_dStartTime = 0;
  float m_dWaitTime = 0;
  bool enable = false;
};

/// Moves a shine over an image every few seconds, also while the game is paused.
class UI_LogoScroll : public Component {
 public:
  FIELDS(Component, speed, LeftFloat, RightFloat, WaitTime)
  Vec2 speed{-1, 0};  ///< change of the texture offset per second; the shine moves the other way
  float LeftFloat = 0.4f, RightFloat = -1;  ///< texture offset at the start and at the end
  float WaitTime = 2;                       ///< seconds between two shines; the first comes after 2 s

  void ResetScrolling();
  void Create() override;
  void Start() override { ResetScrolling(); }
  void Update(float dt) override;

 private:
  enum class ScrollState { Waitting, Scrolling };
  void Show() { mat_->set("_FlashOffset", Vec4(offset, 0, 0)); }

  FlexibleRealTimeRegulator realTimeRegulator;
  ScrollState curState = ScrollState::Waitting;
  Vec2 offset{0};
  std::shared_ptr<Material> mat_;
};
