#pragma once
#include "engine/base/ClassName.h"
#include "engine/scene/Scenes.h"

/// The program is about to end. `MonoSingleton::Instance` doesn't create components any more.
inline bool g_ApplicationQuits = false;

/// The only component of its class. `Instance` returns the first that was created, otherwise the first in the
/// loaded scenes. If there is none, it creates a component on a new node "[Singleton]Name", also after the
/// old node was destroyed.
template <class T>
class MonoSingleton : public Component {
 public:
  /// Returns null only when the program is about to end.
  static T* Instance() {
    if (!ms_instance) ms_instance = scenes().first<T>();
    if (!ms_instance && !g_ApplicationQuits) {
      T& created = Node::create("[Singleton]" + className<T>()).template add<T>();
      ms_instance = &created;
      created.InitSingleton();
    }
    return ms_instance.get();
  }

  void Create() override {
    if (!ms_instance) ms_instance = static_cast<T*>(this);
  }
  /// Called only if `Instance` has created the component.
  virtual void InitSingleton() {}

 private:
  static inline Ref<T> ms_instance;
};
