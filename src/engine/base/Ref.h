#pragma once
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>

/// Something was asked for that is not there (any more).
struct EmptyReference : std::logic_error {
  using logic_error::logic_error;
};
/// Throws it and names the class that was looked for.
[[noreturn]] void throwEmptyReference(const std::type_info& wanted);

/// Anything that others look at or that callbacks belong to. References to it read empty, and its signal
/// connections, routines, tweens, delayed calls and requests end, as soon as it is gone.
class Alive {
 public:
  Alive() : life_(std::make_shared<bool>(true)) {}
  Alive(const Alive&) = delete;
  Alive& operator=(const Alive&) = delete;
  virtual ~Alive() { *life_ = false; }

  bool alive() const { return *life_; }
  const std::shared_ptr<bool>& life() const { return life_; }

 protected:
  /// Ends all references and callbacks now, while the memory stays until the end of the step.
  void retire() { *life_ = false; }

 private:
  std::shared_ptr<bool> life_;
};

/// Looks at an object that may go away. Hold this, never a raw pointer, across steps.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : life_(target ? target->Alive::life() : nullptr), target_(target) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}

  T* get() const { return life_ && *life_ ? target_ : nullptr; }
  explicit operator bool() const { return get() != nullptr; }
  /// An empty reference throws: that ends the one callback that used it, and the step goes on.
  T* operator->() const {
    if (T* target = get()) return target;
    empty();
  }
  T& operator*() const { return *operator->(); }

  friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.get() == b; }

 private:
  [[noreturn]] static void empty() { throwEmptyReference(typeid(T)); }

  std::shared_ptr<bool> life_;
  T* target_ = nullptr;
};

/// A reference that a layout file may leave out.
template <class T>
class Maybe : public Ref<T> {
 public:
  using Ref<T>::Ref;
};
