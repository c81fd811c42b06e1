/*
 * Runs a module's operations by name: each message is looked up in the handler map and its handler
 * called inside tryCall, with OnModuleMessage as the fallback.
 */
#include "core/module/BusinessModule.h"

#include "core/log/DebugerExtension.h"
#include "engine/base/Names.h"

// Runs before a derived constructor, which may list Show again and simply replace this entry. The
// pointer to a virtual method reaches the override either way.
BusinessModule::BusinessModule() { MESSAGE_HANDLERS(Show) }

const std::string& BusinessModule::Name() const {
  if (m_name.empty()) m_name = className(typeid(*this));
  return m_name;
}

void BusinessModule::Release() { DebugerExtension::Log(*this, "Release"); }
void BusinessModule::Show(const Arg&) { DebugerExtension::Log(*this, "Show()"); }
void BusinessModule::OnModuleMessage(std::string_view msg, const Args& args) {
  std::vector<std::string_view> names;
  for (const auto& [name, handler] : handlers_) names.push_back(name);
  DebugerExtension::LogWarning(*this,
                               "OnModuleMessage() msg:{}, {} args: no handler has this name; nearest: {}",
                               msg, args.size(), nearestName(msg, names));
}

void BusinessModule::HandleMessage(std::string_view msg, const Args& args) {
  const auto handler = handlers_.find(msg);
  tryCall(Name(), [&] {
    // A handler returns false only when Arg::Read refuses the arguments, so the operation has not
    // run then.
    if (handler == handlers_.end())
      OnModuleMessage(msg, args);
    else if (!handler->second(args))
      DebugerExtension::LogError(*this, "message {} has {} arguments that don't fit its handler", msg,
                                 args.size());
  });
}
