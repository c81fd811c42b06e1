#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

class Component;
class Node;

/// A callback that a layout names as "Type.Operation" (see ACTIONS).
using Action = std::function<void()>;

/// A curve through points of (time, value).
struct Curve {
  std::vector<Vec2> points;
  float at(float time) const;  ///< linear between the points; without points: `time`
};

/// Returns the component of type T on a node, or null.
template <class T>
T* findOn(Node& node);

/// Visits the fields of a component by name, to fill or check them. A component lists its fields with FIELDS.
class FieldVisitor {
 public:
  virtual ~FieldVisitor() = default;

  template <class... T>
  void visitAll(std::string_view names, T&... field) {  ///< `names` are separated by commas
    (visitOne(takeName(names), field), ...);
  }

 protected:
  // These structs describe a field of any type, because a virtual function can't be a template.
  struct Reference {
    void* field;
    /// Sets the field to the node's component of the field's type. If there is none, or `node` is null, the
    /// field becomes empty, and the result is false.
    bool (*set)(void* field, Node* node);
    bool optional;
  };
  struct List {
    void* field;
    size_t fixedLength;  ///< length of an array; 0 for a vector, which takes any length
    void (*resize)(void* field, size_t size);
    /// Visits an entry of the list as if it was a field with this name.
    void (*visit)(void* field, size_t index, FieldVisitor& visitor, std::string_view name);
  };
  struct Enumeration {
    void* field;
    std::span<const std::string_view> names;
    void (*set)(void* field, int value);
  };

  virtual void value(std::string_view name, bool& field) = 0;
  virtual void value(std::string_view name, int& field) = 0;
  virtual void value(std::string_view name, int64_t& field) = 0;
  virtual void value(std::string_view name, float& field) = 0;
  virtual void value(std::string_view name, std::string& field) = 0;
  virtual void value(std::string_view name, Vec2& field) = 0;
  virtual void value(std::string_view name, Vec3& field) = 0;
  virtual void value(std::string_view name, Vec4& field) = 0;
  virtual void value(std::string_view name, Color& field) = 0;
  virtual void value(std::string_view name, Curve& field) = 0;
  virtual void value(std::string_view name, Action& field) = 0;
  virtual void reference(std::string_view name, Reference field) = 0;
  virtual void list(std::string_view name, List field) = 0;
  virtual void enumeration(std::string_view name, Enumeration field) = 0;

 private:
  static std::string_view takeName(std::string_view& names) {
    names.remove_prefix(std::min(names.find_first_not_of(" ,"), names.size()));
    const auto name = names.substr(0, names.find(','));
    names.remove_prefix(name.size());
    return name;
  }

  template <class T>
  void visitOne(std::string_view name, T& field) {
    if constexpr (std::is_enum_v<T>)  // the names come from the function `EnumNames` beside the enumeration
      enumeration(name, {&field, EnumNames(field), [](void* f, int v) { *static_cast<T*>(f) = T(v); }});
    else
      value(name, field);
  }
  template <class T>
  void visitOne(std::string_view name, Ref<T>& field) {
    reference(name, {&field, &setReference<Ref<T>, T>, /*optional=*/false});
  }
  template <class T>
  void visitOne(std::string_view name, Maybe<T>& field) {
    reference(name, {&field, &setReference<Maybe<T>, T>, /*optional=*/true});
  }
  template <class T>
  void visitOne(std::string_view name, std::vector<T>& field) {
    list(name,
         {&field, /*fixedLength=*/0, [](void* f, size_t n) { static_cast<std::vector<T>*>(f)->resize(n); },
          [](void* f, size_t i, FieldVisitor& v, std::string_view n) {
            v.visitOne(n, (*static_cast<std::vector<T>*>(f))[i]);
          }});
  }
  template <class T, size_t N>
  void visitOne(std::string_view name, std::array<T, N>& field) {
    list(name, {&field, N, [](void*, size_t) {},
                [](void* f, size_t i, FieldVisitor& v, std::string_view n) {
                  v.visitOne(n, (*static_cast<std::array<T, N>*>(f))[i]);
                }});
  }
  template <class Field, class T>
  static bool setReference(void* field, Node* node) {
    T* found = nullptr;
    if constexpr (std::is_same_v<T, Node>)
      found = node;
    else if (node)
      found = findOn<T>(*node);
    *static_cast<Field*>(field) = Field(found);
    return found != nullptr;
  }
};

/// Receives the operations of a component that layouts may call.
class ActionList {
 public:
  virtual ~ActionList() = default;
  virtual void add(std::string_view name, Action call) = 0;
};

/// Lists the fields that layout files may set: FIELDS(BaseClass, field, field, ...). Belongs in the public
/// part of the class.
#define FIELDS(Base, ...)                      \
  void Fields(FieldVisitor& visit) override {  \
    Base::Fields(visit);                       \
    visit.visitAll(#__VA_ARGS__, __VA_ARGS__); \
  }

// ENGINE_EACH applies a macro to each of up to 86 arguments. A macro can't call itself, so each scan of the
// result by the preprocessor handles only one more argument. The nested ENGINE_EXPAND macros cause enough
// scans.
#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_EACH(macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH_STEP(macro, __VA_ARGS__)))
#define ENGINE_EACH_STEP(macro, first, ...) \
  macro(first) __VA_OPT__(ENGINE_EACH_AGAIN ENGINE_PARENS(macro, __VA_ARGS__))
#define ENGINE_EACH_AGAIN() ENGINE_EACH_STEP

#define ENGINE_ACTION(operation) actions.add(#operation, [this] { operation(); });
/// Lists the operations without arguments that layout files may name: ACTIONS(BaseClass, OnClose, OnBuy).
#define ACTIONS(Base, ...)                     \
  void Actions(ActionList& actions) override { \
    Base::Actions(actions);                    \
    ENGINE_EACH(ENGINE_ACTION, __VA_ARGS__)    \
  }
