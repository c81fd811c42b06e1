#pragma once

/// An object that an ObjectPool reuses.
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  virtual void IReset() = 0;    ///< restores the initial state: when taken and when returned
  virtual void IDestory() = 0;  ///< removes the object from the scene
};
