/*
 * Two state machines run in lockstep and talk only through messages. When the man enters GoHome or
 * GoOut he sends a request, then waits there until the woman's answer moves him on. Her global
 * state turns the request into BoilWater or Cook, and that state answers when its counter passes
 * 100 and returns her to Rest. The state objects are shared statics without data, so all progress
 * lives in the entities.
 */
#include "workbench/world/ManAndWomen.h"

#include "engine/base/Log.h"

namespace {
constexpr int kMan = 0, kWomen = 1;  // ids of the entities
void LogLine(const char* line) { logLine(LogLevel::Info, "BaseWorld", line); }

// Declared here, because the states refer to each other.
extern State<Man>& g_Sleep;
extern State<Man>& g_Work;
extern State<Man>& g_GoOut;
extern State<Women>& g_Rest;

// ---- the man's day

struct GoHome_State : State<Man> {
  void Enter(Man& man) override {
    LogLine("send message to women----GoHome");
    man.SendMessage(MessageType::MSG_GOHOME);
  }
  bool OnMessage(Man& man, const Message& message) override {
    // GoHome has no Execute, so this answer is the man's only way out of the state.
    if (message.msg != MessageType::MSG_GOHOMEOK) return false;
    LogLine("man bath");
    man.getStateMachine().ChangeState(&g_Sleep);
    return true;
  }
} g_GoHome;

struct Sleep_State : State<Man> {
  void Enter(Man&) override { LogLine("man----StartSleep"); }
  void Execute(Man& man) override {
    man.Sleep();
    // Work leaves m_tire at 100.5, so 201 updates of 0.5 bring it to 0. Steps of one half are
    // exact in a float.
    if (man.IsCanWork()) man.getStateMachine().ChangeState(&g_GoOut);
  }
  void Exit(Man&) override { LogLine("man----EndSleep"); }
} g_SleepState;

struct GoOut_State : State<Man> {
  void Enter(Man& man) override {
    LogLine("send message to women----GoOut");
    man.SendMessage(MessageType::MSG_GOOUT);
  }
  bool OnMessage(Man& man, const Message& message) override {
    if (message.msg != MessageType::MSG_GOOUTOK) return false;
    LogLine("man eat food");
    man.getStateMachine().ChangeState(&g_Work);
    return true;
  }
} g_GoOutState;

struct Work_State : State<Man> {
  void Enter(Man&) override { LogLine("man----StartWork"); }
  void Execute(Man& man) override {
    man.Work();
    // From 0, the 201st update reaches 100.5, the first value above 100.
    if (man.IsNeedSleep()) man.getStateMachine().ChangeState(&g_GoHome);
  }
  void Exit(Man&) override { LogLine("man----EndWork"); }
} g_WorkState;

// The references let a state name a later one whose type is still incomplete there. g_GoHome needs
// none, because it is defined before Work_State uses it.
State<Man>&g_Sleep = g_SleepState, &g_Work = g_WorkState, &g_GoOut = g_GoOutState;

// ---- the woman's day

struct BoilWater_State : State<Women> {
  void Enter(Women&) override { LogLine("women start boilWater"); }
  void Execute(Women& women) override {
    women.BoilWater();
    if (!women.IsBoilWaterOver()) return;
    LogLine("women send message to man------ boilWater over");
    women.SendMessage(MessageType::MSG_GOHOMEOK);
    women.getStateMachine().ChangeState(&g_Rest);
  }
  void Exit(Women& women) override {
    // Without the reset, the next boiling would be over at its first Execute. In Exit it also
    // covers a change to Cook before the water is hot.
    women.resetBoilWater();
    LogLine("women end boilWater");
  }
} g_BoilWater;

struct Cook_State : State<Women> {
  void Enter(Women&) override { LogLine("women start cook"); }
  void Execute(Women& women) override {
    women.Cook();
    if (!women.IsCookOver()) return;
    LogLine("women send message to man------ cook over");
    // Cooking adds 0.5 per update, so this answer takes 201 updates, while boiling takes 101.
    women.SendMessage(MessageType::MSG_GOOUTOK);
    women.getStateMachine().ChangeState(&g_Rest);
  }
  void Exit(Women& women) override {
    women.resetCook();
    LogLine("women end cook");
  }
} g_Cook;

struct Rest_State : State<Women> {
  void Enter(Women&) override { LogLine("women start rest"); }
  void Exit(Women&) override { LogLine("women end rest"); }
} g_RestState;
State<Women>& g_Rest = g_RestState;

/// Active in every state: when the man comes home, the woman boils water; when he goes out, she cooks.
struct Global_State : State<Women> {
  bool OnMessage(Women& women, const Message& message) override {
    if (message.msg == MessageType::MSG_GOHOME) women.getStateMachine().ChangeState(&g_BoilWater);
    if (message.msg == MessageType::MSG_GOOUT) women.getStateMachine().ChangeState(&g_Cook);
    return true;
  }
} g_Global;
}  // namespace

Man::Man(BaseWorld& world) : BaseGameEntity(kMan), world_(world) { stateMachine.Init(*this, &g_WorkState); }

void Man::SendMessage(MessageType msg) {
  world_.messageDispatcher.DispatchMessage(/*delay=*/0, kMan, kWomen, msg);
}

Women::Women(BaseWorld& world) : BaseGameEntity(kWomen), world_(world) {
  // The global state must be set here, since Rest itself handles no messages and she would never
  // leave it.
  stateMachine.Init(*this, &g_RestState, /*previous=*/nullptr, &g_Global);
}

void Women::SendMessage(MessageType msg) {
  world_.messageDispatcher.DispatchMessage(/*delay=*/0, kWomen, kMan, msg);
}
