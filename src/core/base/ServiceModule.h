#pragma once

/// The only object of a class. It is created at its first use and never destroyed.
///   class ModuleManager : public ServiceModule<ModuleManager> { ... };
template <class T>
class ServiceModule {
 public:
  static T& Instance() {
    static T& instance = *new T;
    return instance;
  }
};
