#pragma once
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>

/// Thrown by a reference that is used although its target doesn't exist (any more).
struct EmptyReference : std::logic_error {
  using logic_error::logic_error;
};
/// Throws an EmptyReference with the name of the wanted class.
[[noreturn]] void throwEmptyReference(const std::type_info& wanted);

/// Base of every object that can be referenced or can own callbacks. When it is destroyed, references to it
/// become empty, and its signal connections, routines, tweens, delayed calls and requests end.
class Alive {
 public:
  Alive() : life_(std::make_shared<bool>(true)) {}
  Alive(const Alive&) = delete;
  Alive& operator=(const Alive&) = delete;
  virtual ~Alive() { *life_ = false; }

  bool alive() const { return *life_; }
  /// Returns the flag that `alive` reads. It still exists, as false, when the object is destroyed.
  const std::shared_ptr<bool>& aliveFlag() const { return life_; }

 protected:
  /// Empties all references and ends all callbacks now. The object itself is freed at the end of the step.
  void retire() { *life_ = false; }

 private:
  std::shared_ptr<bool> life_;
};

/// A reference to an object that may be destroyed at any time. Hold a Ref across steps, never a raw pointer.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : life_(target ? target->Alive::aliveFlag() : nullptr), target_(target) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}

  T* get() const { return life_ && *life_ ? target_ : nullptr; }
  explicit operator bool() const { return get() != nullptr; }
  /// Throws when the reference is empty. That ends only the current callback; the step continues.
  T* operator->() const {
    if (T* target = get()) return target;
    throwEmpty();
  }
  T& operator*() const { return *operator->(); }

  friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.get() == b; }

 private:
  [[noreturn]] static void throwEmpty() { throwEmptyReference(typeid(T)); }

  std::shared_ptr<bool> life_;
  T* target_ = nullptr;
};

/// Returns the object. Throws if it is null.
template <class T>
T& mustExist(T* object) {
  return *Ref<T>(object);
}

/// A reference that a layout file may leave out.
template <class T>
class Maybe : public Ref<T> {
 public:
  using Ref<T>::Ref;
};
