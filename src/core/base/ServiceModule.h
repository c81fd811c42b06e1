#pragma once

/// One object of a class for the whole process, made at its first use and never destroyed.
///   class ModuleManager : public ServiceModule<ModuleManager> { ... };
template <class T>
class ServiceModule {
 public:
  static T& Instance() {
    static T& instance = *new T;
    return instance;
  }
};
