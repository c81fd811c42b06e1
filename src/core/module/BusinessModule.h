#pragma once
#include <map>
#include <string>
#include <tuple>

#include "core/module/Arg.h"
#include "core/module/ModuleEvent.h"
#include "engine/scene/Fields.h"  // ENGINE_EACH

/// A feature of the game, for example events, hampers or VIP, with its data and views. The ModuleManager
/// creates it and finds it by its name. The constructor lists the operations that messages can call:
///   PiggyModule::PiggyModule() { MESSAGE_HANDLERS(Show, ResponseGetPiggyState) }
class BusinessModule : public Alive {
 public:
  BusinessModule();
  const std::string& Name() const;  ///< the name of its class

  ModuleEvent Event(std::string_view type) { return GetEventTable().GetEvent(type); }
  EventTable& GetEventTable() { return m_tblEvent; }
  void SetEventTable(EventTable table) { m_tblEvent = std::move(table); }

  /// Called once, after the module has been registered. Creates the data and adds listeners.
  virtual void Create(const Args& args) {}
  /// Called once, when the module is released. Its listeners, timers and requests end automatically.
  virtual void Release();
  /// Shows the module's view. The message "Show" calls it, too.
  virtual void Show(const Arg& arg);

  /// Calls the operation of that name, or `OnModuleMessage` if there is none. If the arguments don't fit,
  /// logs an error and does nothing.
  void HandleMessage(std::string_view msg, const Args& args);

 protected:
  /// Called when no operation has the name `msg`. Logs a warning.
  virtual void OnModuleMessage(std::string_view msg, const Args& args);

  template <class M, class R, class... P>
  void AddHandler(std::string_view msg, R (M::*operation)(P...)) {
    handlers_[std::string(msg)] = [this, operation](const Args& args) {
      std::tuple<std::remove_cvref_t<P>...> values;
      if (!Arg::Read(args, values)) return false;
      std::apply([&](auto&... value) { (static_cast<M*>(this)->*operation)(value...); }, values);
      return true;
    };
  }

 private:
  friend class ModuleManager;
  mutable std::string m_name;
  EventTable m_tblEvent;
  std::map<std::string, std::function<bool(const Args&)>, std::less<>> handlers_;
};

#define MODULE_HANDLER(operation) \
  this->AddHandler(#operation, &std::remove_reference_t<decltype(*this)>::operation);
#define MESSAGE_HANDLERS(...) ENGINE_EACH(MODULE_HANDLER, __VA_ARGS__)
