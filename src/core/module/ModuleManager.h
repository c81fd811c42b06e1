#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "core/base/ServiceModule.h"
#include "core/module/BusinessModule.h"
#include "core/module/ModuleDef.h"
#include "engine/base/ClassName.h"

/// Makes and releases the business modules and carries their messages. Messages and listeners for a module
/// that does not exist yet wait for it, of the messages the newest twenty.
class ModuleManager : public ServiceModule<ModuleManager>, public Alive {
 public:
  /// Makes a class known by its name; each folder lists its own at start-up.
  template <class T>
  void AddType() {
    types_[className<T>()] = [] { return std::unique_ptr<BusinessModule>(std::make_unique<T>()); };
  }

  bool KnowsType(std::string_view name) const { return types_.find(name) != types_.end(); }

  /// Null, with an error in the log, when it exists already or no such class is known.
  BusinessModule* CreateModule(std::string_view name, const Args& args = {});
  void ReleaseModule(BusinessModule* module);
  /// On logout: drops what waits, then releases all modules in order of creation.
  void ReleaseAll();

  BusinessModule* GetModule(std::string_view name) const;
  /// By class: GetModule<HamperModule>(). Null while there is none.
  template <class T>
  T* GetModule() const {
    return dynamic_cast<T*>(GetModule(className<T>()));
  }

  /// Runs the operation `msg` of the module before this returns; without the module the message waits for it.
  ///   ModuleManager::Instance().SendMessage(ModuleDef::EventModule, "Show");
  template <class... A>
  void SendMessage(std::string_view target, std::string_view msg, A&&... args) {
    Send(target, msg, Args{std::forward<A>(args)...});
  }
  void Send(std::string_view target, std::string_view msg, Args args);

  /// A module's event, also before the module exists.
  ModuleEvent Event(std::string_view target, std::string_view type);

 private:
  struct MessageObject {
    std::string msg;
    Args args;
  };
  void Retire(std::shared_ptr<BusinessModule> module);

  std::map<std::string, std::function<std::unique_ptr<BusinessModule>()>, std::less<>> types_;
  std::vector<std::shared_ptr<BusinessModule>> m_mapModules;  // in order of creation
  std::map<std::string, std::vector<MessageObject>, std::less<>> m_mapCacheMessage;
  std::map<std::string, EventTable, std::less<>> m_mapPreListenEvents;
};
