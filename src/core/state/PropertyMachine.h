#pragma once
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

/// An effect that runs on an owner for a while. It may keep data: each belongs to one machine at a time.
template <class T>
class Property {
 public:
  virtual ~Property() = default;
  virtual void Execute(T& owner) {}
  virtual void Enter(T& owner) {}
  virtual void Exit(T& owner) {}
  virtual std::string ToString(T& owner) { return {}; }

  void SetValue(float value) { mValue = value; }
  float GetValue() const { return mValue; }
  void SetDuration(float seconds) { duration = seconds; }
  float GetDuration() const { return duration; }
  void SetValueAndDuration(float value, float seconds) { mValue = value, duration = seconds; }
  void Init() {
    startTime = duration = mValue = 0;
    active = false;
  }

  float startTime = 0;
  bool active = false;

 private:
  float duration = 0, mValue = 0;
};

/// Beside the state machine, which is in one state: this one runs any number of properties side by side. Who
/// adds them keeps them.
template <class Entity>
class PropertyMachine {
 public:
  explicit PropertyMachine(Entity& entity) : owner(&entity) {}

  /// One that runs already is entered again, and still runs once. It also stays when it was just removed.
  void AddProperty(Property<Entity>& property) {
    std::erase(removePropertys, &property);
    if (!Runs(property)) propertys.push_back(&property);
    property.Enter(*owner);
  }
  /// At the end of this step or, between two, of the next.
  void RemoveProperty(Property<Entity>& property) {
    if (std::ranges::find(removePropertys, &property) == removePropertys.end())
      removePropertys.push_back(&property);
  }
  /// Without an exit for any of them.
  void RemoveAllProperty() {
    propertys.clear();
    removePropertys.clear();
  }
  void Init() { RemoveAllProperty(); }
  bool Runs(const Property<Entity>& property) const {
    return std::ranges::find(propertys, &property) != propertys.end();
  }

  void Update() {
    for (size_t i = 0; i < propertys.size(); ++i) propertys[i]->Execute(*owner);  // it may add more
    for (auto* property : std::exchange(removePropertys, {}))
      if (std::erase(propertys, property)) property->Exit(*owner);
  }

 private:
  Entity* owner;
  std::vector<Property<Entity>*> propertys, removePropertys;
};
