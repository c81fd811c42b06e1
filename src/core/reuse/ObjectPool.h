#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

#include "core/reuse/IPoolable.h"
#include "engine/scene/Component.h"

/// Keeps objects that come and go often; the last returned is the next taken. Components live on their nodes
/// and the pool only looks at them: one whose node was destroyed is forgotten. Anything else belongs to the
/// pool.
///   ObjectPool<GiftRow> rows(0, 1);
///   rows.NewObject = [this] { return instantiate("Brenn/GiftRow", grid_)->get<GiftRow>(); };
template <class T>
class ObjectPool {
  static constexpr bool kLooksOnly = std::is_base_of_v<Component, T>;

 public:
  using Held = std::conditional_t<kLooksOnly, Ref<T>, std::unique_ptr<T>>;
  std::function<Held()> NewObject;  ///< without it, T's constructor makes them

  /// `initSize`: how many `Init` makes. `addSize`: how many more when a take finds none.
  ObjectPool(int initSize, int addSize) : initSize(initSize), addSize(std::max(addSize, 1)) {}

  void Init() { InitSize(initSize); }
  void InitSize(int size) {
    for (int i = 0; i < size; ++i) {
      Held made = Make();
      if (!made) throw std::runtime_error("object pool: nothing was made");
      objects.push_back(std::move(made));
    }
  }

  /// Stays valid until it is freed.
  T& Obtain(bool reset = true) {
    while (!objects.empty() && !objects.back()) objects.pop_back();
    if (objects.empty()) InitSize(addSize);
    usedObjects.push_back(std::move(objects.back()));
    objects.pop_back();
    T& taken = *usedObjects.back();
    if (reset) taken.IReset();
    return taken;
  }
  /// Harmless when it is free already or null.
  void Free(T* object) {
    if (!object) return;
    object->IReset();
    const auto used = Find(usedObjects, object);
    if (Find(objects, object) == objects.end()) {
      if (used != usedObjects.end())
        objects.push_back(std::move(*used));
      else if constexpr (kLooksOnly)
        objects.push_back(object);
    }
    if (used != usedObjects.end()) usedObjects.erase(used);
  }
  /// The last taken first.
  void FreeAll() {
    while (!usedObjects.empty()) {
      if (usedObjects.back())
        Free(usedObjects.back().get());
      else
        usedObjects.pop_back();
    }
  }
  void ResetAll() {
    FreeAll();
    for (Held& object : objects)
      if (object) object->IReset();
  }
  /// Also what is handed out. The pool stays usable.
  void DestoryAll() {
    for (Held& object : usedObjects) objects.push_back(std::move(object));
    usedObjects.clear();
    for (Held& object : std::exchange(objects, {}))
      if (object) object->IDestory();
  }

  size_t FreeSize() const { return objects.size(); }
  size_t UsedSize() const { return usedObjects.size(); }

 private:
  Held Make() {
    if (NewObject) return NewObject();
    if constexpr (!kLooksOnly && std::is_default_constructible_v<T>) return std::make_unique<T>();
    return nullptr;
  }
  static auto Find(std::vector<Held>& in, T* object) {
    return std::find_if(in.begin(), in.end(), [&](const Held& held) { return held.get() == object; });
  }

  int initSize, addSize;
  std::vector<Held> objects, usedObjects;
};
