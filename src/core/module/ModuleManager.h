#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "core/base/ServiceModule.h"
#include "core/module/BusinessModule.h"
#include "core/module/ModuleDef.h"
#include "engine/base/ClassName.h"

/// Creates and releases the business modules, and delivers their messages. Messages and listeners for a
/// module that doesn't exist yet are stored until it is created. For each module, only the newest twenty
/// messages are stored.
class ModuleManager : public ServiceModule<ModuleManager>, public Alive {
 public:
  /// Registers a module class under its name. Each folder registers its modules when the game starts.
  template <class T>
  void AddType() {
    types_[className<T>()] = [] { return std::unique_ptr<BusinessModule>(std::make_unique<T>()); };
  }

  bool KnowsType(std::string_view name) const { return types_.find(name) != types_.end(); }

  /// Returns null and logs an error if the module exists already or if its class isn't registered.
  BusinessModule* CreateModule(std::string_view name, const Args& args = {});
  void ReleaseModule(BusinessModule* module);
  /// Drops all stored messages and listeners, then releases all modules in order of creation. Called when the
  /// player logs out.
  void ReleaseAll();

  BusinessModule* GetModule(std::string_view name) const;
  /// Returns the module of a class, or null: GetModule<HamperModule>().
  template <class T>
  T* GetModule() const {
    return dynamic_cast<T*>(GetModule(className<T>()));
  }

  /// Calls the module's operation `msg` at once. If the module doesn't exist yet, stores the message for it.
  ///   ModuleManager::Instance().SendMessage(ModuleDef::EventModule, "Show");
  template <class... A>
  void SendMessage(std::string_view target, std::string_view msg, A&&... args) {
    Send(target, msg, Args{std::forward<A>(args)...});
  }
  void Send(std::string_view target, std::string_view msg, Args args);

  /// Returns a module's event, also before the module exists.
  ModuleEvent Event(std::string_view target, std::string_view type);

 private:
  struct MessageObject {
    std::string msg;
    Args args;
  };
  /// Calls the module's `Release` and ends its listeners. The module is destroyed at the end of the step.
  void Retire(std::shared_ptr<BusinessModule> module);

  std::map<std::string, std::function<std::unique_ptr<BusinessModule>()>, std::less<>> types_;
  std::vector<std::shared_ptr<BusinessModule>> m_mapModules;  // in order of creation
  // For modules that don't exist yet: their messages, and their events with the listeners.
  std::map<std::string, std::vector<MessageObject>, std::less<>> m_mapCacheMessage;
  std::map<std::string, EventTable, std::less<>> m_mapPreListenEvents;
};
