#pragma once
#include <string>
#include <utility>

struct Message;

/// What an owner does in a certain state. A state stores no data of its owner, so several machines may share
/// it.
template <class T>
class State {
 public:
  virtual ~State() = default;
  virtual void Execute(T& owner) {}
  virtual void Enter(T& owner) {}
  virtual void Exit(T& owner) {}
  virtual bool OnMessage(T& owner, const Message& message) { return false; }  ///< true: handled
};

/// Runs the states of an owner, which calls `Update` in each step. The state objects don't belong to the
/// machine.
template <class Entity>
class StateMachine {
 public:
  /// Sets the states without entering them.
  void Init(Entity& entity, State<Entity>* current, State<Entity>* previous = nullptr,
            State<Entity>* global = nullptr) {
    owner = &entity;
    curState = current;
    preState = previous;
    globalState = global;
  }
  /// Runs the global state first, which may change the current state, then the current state.
  void Update() {
    if (globalState) globalState->Execute(*owner);
    if (curState) curState->Execute(*owner);
  }
  /// Leaves the current state and enters the new one, also when both are the same.
  void ChangeState(State<Entity>* state) {
    preState = curState;
    if (curState) curState->Exit(*owner);
    curState = state;
    if (curState) curState->Enter(*owner);
  }
  /// Changes the state without `Exit` and `Enter`.
  void SetState(State<Entity>* state) { preState = std::exchange(curState, state); }
  void RevertToPreState() { ChangeState(preState); }
  /// Passes the message to the current state and, if that doesn't handle it, to the global state.
  bool HandleMessage(const Message& message) {
    if (curState && curState->OnMessage(*owner, message)) return true;
    return globalState && globalState->OnMessage(*owner, message);
  }

  State<Entity>* CurState() const { return curState; }
  State<Entity>* PreState() const { return preState; }
  State<Entity>* GlobalState() const { return globalState; }

 private:
  Entity* owner = nullptr;
  State<Entity>*curState = nullptr, *preState = nullptr, *globalState = nullptr;
};
