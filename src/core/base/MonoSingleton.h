#pragma once
#include "engine/base/ClassName.h"
#include "engine/scene/Scenes.h"

/// The program is about to end. `MonoSingleton::Instance` doesn't create components any more.
inline bool g_ApplicationQuits = false;

/// The only component of its class. `Instance` returns the component whose `Create` was called first. If
/// there is none, or if it was destroyed, `Instance` searches the loaded scenes. If it finds none there, it
/// creates the component on a new node "[Singleton]Name".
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
