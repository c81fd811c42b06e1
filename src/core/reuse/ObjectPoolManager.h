#pragma once
#include <string_view>

#include "core/base/ServiceModule.h"
#include "core/reuse/ObjectPool.h"
#include "engine/base/ClassName.h"
#include "engine/scene/Scenes.h"

/// A widget from the pools below. It is hidden while it is in its pool: place and show it after `GetObject`.
class PooledWidget : public Component, public IPoolable {
 public:
  void IReset() override;
  void IDestory() override { node().destroy(); }
};

/// Two pools of widgets for event screens: UIEventItem rows and UIRewardItem icons.
class ObjectPoolManager : public ServiceModule<ObjectPoolManager> {
 public:
  static constexpr std::string_view EventItemPath = "Brenn/_Event/UIEventItem";
  static constexpr std::string_view RewardItemPath = "Brenn/UI/UIRewardItem";

  /// Returns the parent node of the widgets that are not in use.
  Node& CacheParent();

  /// Takes a widget from the pool of its class. Returns null for a class without a pool.
  template <class T>
  T* GetObject() {
    return TemplatePath<T>().empty() ? nullptr : &Pool<T>().Obtain();
  }
  template <class T>
  void Free(T* widget) {
    if (!TemplatePath<T>().empty()) Pool<T>().Free(widget);
  }
  template <class T>
  void ResetAll() {
    if (!TemplatePath<T>().empty()) Pool<T>().ResetAll();
  }

 private:
  /// Returns the layout of the widget's class, or "" for a class without a pool. Compares the class by its
  /// name, because `core` doesn't include the features' headers.
  template <class T>
  static std::string_view TemplatePath() {
    return className<T>() == "UIEventItem"    ? EventItemPath
           : className<T>() == "UIRewardItem" ? RewardItemPath
                                              : "";
  }
  /// Returns the pool of a class. It is created at its first use and never destroyed.
  template <class T>
  static ObjectPool<T>& Pool() {
    static ObjectPool<T>& pool = *[] {
      auto* created = new ObjectPool<T>(/*initSize=*/1, /*addSize=*/1);
      created->NewObject = [] { return Ref<T>(MakeNode(TemplatePath<T>()).template get<T>()); };
      return created;
    }();
    return pool;
  }
  static Node& MakeNode(std::string_view path);  // throws, with the path, when the layout is missing

  Ref<Node> _cacheParent;
};
