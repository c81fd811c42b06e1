#pragma once

/// Something that an ObjectPool hands out.
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  virtual void IReset() = 0;    ///< back to its neutral state: when taken and when returned
  virtual void IDestory() = 0;  ///< lets go of what it has in the scene
};
