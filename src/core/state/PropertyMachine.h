#pragma once
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

/// An effect on an owner that lasts for a while. It may store data, so it can only be in one machine at a
/// time. The machine ignores the value, the duration, `startTime` and `active`: they are for the subclass.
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

/// Runs any number of properties at the same time, while a StateMachine is always in a single state. The
/// caller stores the property objects.
template <class Entity>
class PropertyMachine {
 public:
  explicit PropertyMachine(Entity& entity) : owner(&entity) {}

  /// Adds and enters a property. If it is running already, it is entered again, but still runs only once.
  /// Cancels an earlier `RemoveProperty`.
  void AddProperty(Property<Entity>& property) {
    std::erase(removePropertys, &property);
    if (!IsRunning(property)) propertys.push_back(&property);
    property.Enter(*owner);
  }
  /// Removes the property at the end of the current `Update`. A call outside of `Update` removes it at the
  /// end of the next `Update`.
  void RemoveProperty(Property<Entity>& property) {
    if (std::ranges::find(removePropertys, &property) == removePropertys.end())
      removePropertys.push_back(&property);
  }
  /// Removes all properties without calling `Exit`.
  void RemoveAllProperty() {
    propertys.clear();
    removePropertys.clear();
  }
  void Init() { RemoveAllProperty(); }
  bool IsRunning(const Property<Entity>& property) const {
    return std::ranges::find(propertys, &property) != propertys.end();
  }

  void Update() {
    // Not a range-based loop, because `Execute` may add properties.
    for (size_t i = 0; i < propertys.size(); ++i) propertys[i]->Execute(*owner);
    for (auto* property : std::exchange(removePropertys, {}))
      if (std::erase(propertys, property)) property->Exit(*owner);
  }

 private:
  Entity* owner;
  std::vector<Property<Entity>*> propertys, removePropertys;
};
