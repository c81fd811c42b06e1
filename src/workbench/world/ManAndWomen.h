#pragma once
#include "core/state/StateMachine.h"
#include "workbench/world/BaseWorld.h"

/// The man works until he is tired, comes home to a hot bath, sleeps, and goes out again after a meal.
class Man : public BaseGameEntity {
 public:
  explicit Man(BaseWorld& world);
  void Update() override { stateMachine.Update(); }
  void handleMessage(const Message& message) override { stateMachine.HandleMessage(message); }
  StateMachine<Man>& getStateMachine() { return stateMachine; }

  void Work() { m_tire += 0.5f; }
  void Sleep() { m_tire -= 0.5f; }
  bool IsNeedSleep() const { return m_tire > 100; }
  bool IsCanWork() const { return m_tire <= 0; }
  void SendMessage(MessageType msg);

 private:
  BaseWorld& world_;
  StateMachine<Man> stateMachine;
  float m_tire = 0;
};

/// The woman rests until the man comes home or goes out. Then she boils water or cooks for him.
class Women : public BaseGameEntity {
 public:
  explicit Women(BaseWorld& world);
  void Update() override { stateMachine.Update(); }
  void handleMessage(const Message& message) override { stateMachine.HandleMessage(message); }
  StateMachine<Women>& getStateMachine() { return stateMachine; }

  void BoilWater() { m_waterTemperature += 1; }
  void Cook() { m_foodTemperature += 0.5f; }
  bool IsBoilWaterOver() const { return m_waterTemperature > 100; }
  bool IsCookOver() const { return m_foodTemperature > 100; }
  void resetBoilWater() { m_waterTemperature = 0; }
  void resetCook() { m_foodTemperature = 0; }
  void SendMessage(MessageType msg);

 private:
  BaseWorld& world_;
  StateMachine<Women> stateMachine;
  float m_waterTemperature = 0, m_foodTemperature = 0;
};
