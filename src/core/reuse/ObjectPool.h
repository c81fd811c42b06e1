#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

#include "core/reuse/IPoolable.h"
#include "engine/scene/Component.h"

/// Reuses objects that are often needed for a short time. The object that was returned last is taken first. A
/// component belongs to its node, and the pool ignores it when the node has been destroyed. All other objects
/// belong to the pool.
///   ObjectPool<GiftRow> rows(/*initSize=*/0, /*addSize=*/1);
///   rows.NewObject = [this] { return instantiate("Brenn/GiftRow", grid_)->get<GiftRow>(); };
template <class T>
class ObjectPool {
  static constexpr bool kIsComponent = std::is_base_of_v<Component, T>;

 public:
  using ObjectPtr = std::conditional_t<kIsComponent, Ref<T>, std::unique_ptr<T>>;
  std::function<ObjectPtr()> NewObject;  ///< creates an object; not set: T's constructor does

  /// `initSize`: the number of objects that `Init` creates. `addSize`: the number of objects that `Obtain`
  /// creates when none is free.
  ObjectPool(int initSize, int addSize) : initSize(initSize), addSize(std::max(addSize, 1)) {}

  void Init() { InitSize(initSize); }
  void InitSize(int size) {
    for (int i = 0; i < size; ++i) {
      ObjectPtr created = CreateObject();
      if (!created) throw std::runtime_error("object pool: NewObject has returned no object");
      objects.push_back(std::move(created));
    }
  }

  /// Takes a free object, or creates `addSize` new objects first. The object stays valid until it is freed.
  T& Obtain(bool reset = true) {
    while (!objects.empty() && !objects.back()) objects.pop_back();
    if (objects.empty()) InitSize(addSize);
    usedObjects.push_back(std::move(objects.back()));
    objects.pop_back();
    T& taken = *usedObjects.back();
    if (reset) taken.IReset();
    return taken;
  }
  /// Returns an object to the pool. It may be null or free already.
  void Free(T* object) {
    if (!object) return;
    object->IReset();
    const auto used = Find(usedObjects, object);
    if (Find(objects, object) == objects.end()) {
      if (used != usedObjects.end())
        objects.push_back(std::move(*used));
      else if constexpr (kIsComponent)
        objects.push_back(object);  // a component that was created outside the pool joins it
    }
    if (used != usedObjects.end()) usedObjects.erase(used);
  }
  /// Frees all objects, the last taken first.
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
    for (ObjectPtr& object : objects)
      if (object) object->IReset();
  }
  /// Destroys all objects, also those in use. The pool stays usable.
  void DestoryAll() {
    for (ObjectPtr& object : usedObjects) objects.push_back(std::move(object));
    usedObjects.clear();
    for (ObjectPtr& object : std::exchange(objects, {}))
      if (object) object->IDestory();
  }

  size_t FreeSize() const { return objects.size(); }
  size_t UsedSize() const { return usedObjects.size(); }

 private:
  ObjectPtr CreateObject() {
    if (NewObject) return NewObject();
    if constexpr (!kIsComponent && std::is_default_constructible_v<T>) return std::make_unique<T>();
    return nullptr;
  }
  static auto Find(std::vector<ObjectPtr>& list, T* object) {
    return std::find_if(list.begin(), list.end(),
                        [&](const ObjectPtr& item) { return item.get() == object; });
  }

  int initSize, addSize;
  std::vector<ObjectPtr> objects;  // free
  std::vector<ObjectPtr> usedObjects;
};
