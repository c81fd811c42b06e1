#pragma once
#include <string>
#include <utility>

struct Message;

/// What an owner does while it is in one state. States keep no data of an owner, so several machines may
/// share one.
template <class T>
class State {
 public:
  virtual ~State() = default;
  virtual void Execute(T& owner) {}
  virtual void Enter(T& owner) {}
  virtual void Exit(T& owner) {}
  virtual bool OnMessage(T& owner, const Message& message) { return false; }  ///< true: handled
};

/// Runs the states of one owner, which keeps the state objects and steps the machine.
template <class Entity>
class StateMachine {
 public:
  /// Sets all without entering any.
  void Init(Entity& entity, State<Entity>* current, State<Entity>* previous = nullptr,
            State<Entity>* global = nullptr) {
    owner = &entity;
    curState = current;
    preState = previous;
    globalState = global;
  }
  /// The global state first; then the current one, which the global one may just have changed.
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
  /// Without exit and entry.
  void SetState(State<Entity>* state) { preState = std::exchange(curState, state); }
  void RevertToPreState() { ChangeState(preState); }
  /// The current state is asked first, then the global one.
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
