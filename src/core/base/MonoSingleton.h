#pragma once
#include "engine/base/ClassName.h"
#include "engine/scene/Scenes.h"

/// Set when the program is about to end: from then on `Instance` of the components below creates nothing new.
inline bool g_ApplicationQuits = false;

/// The one component of its class: the first that registered itself, else the first in the loaded scenes,
/// else one made on a new node "[Singleton]Name". When its node is destroyed, the next use finds or makes
/// another.
template <class T>
class MonoSingleton : public Component {
 public:
  /// Null only after the application's quit.
  static T* Instance() {
    if (!ms_instance) ms_instance = scenes().first<T>();
    if (!ms_instance && !g_ApplicationQuits) {
      T& made = Node::create("[Singleton]" + className<T>()).template add<T>();
      ms_instance = &made;
      made.InitSingleton();
    }
    return ms_instance.get();
  }

  void Create() override {
    if (!ms_instance) ms_instance = static_cast<T*>(this);
  }
  /// Only for one that `Instance` made itself.
  virtual void InitSingleton() {}

 private:
  static inline Ref<T> ms_instance;
};
