/*
 * Keeps the living modules in one list and routes messages and events to them by name. What is
 * sent to a module that isn't there waits in two maps under its name. CreateModule empties both
 * entries: the listeners go in before Create runs, the messages are delivered after it. Release
 * works on a module that has already left the list or on a copy of the list, so modules may call
 * back into the manager meanwhile.
 */
#include "core/module/ModuleManager.h"

#include "core/log/Debuger.h"
#include "engine/base/Loop.h"
#include "engine/base/Names.h"

namespace {
constexpr std::string_view kTag = "ModuleManager";
}

BusinessModule* ModuleManager::CreateModule(std::string_view name, const Args& args) {
  if (GetModule(name)) {
    Debuger::LogError(kTag, "CreateModule() The Module<{}> Has Existed!", name);
    return nullptr;
  }
  const auto type = types_.find(name);
  if (type == types_.end()) {
    Debuger::LogError(kTag, "CreateModule() no business module is called {}", name);
    return nullptr;
  }
  const std::shared_ptr<BusinessModule> module = type->second();
  // Must come before Create, so that the module can already be found by its name while Create
  // runs.
  m_mapModules.push_back(module);
  // Replaces the module's whole event table before Create, so that events invoked there reach the
  // early listeners.
  if (auto earlyEvents = m_mapPreListenEvents.extract(type->first))
    module->SetEventTable(std::move(earlyEvents.mapped()));
  tryCall(name, [&] { module->Create(args); });
  // The list is taken out of the map first, so handlers may store new messages without disturbing
  // the loop. Each message checks alive(), because the one before may have released the module.
  if (auto storedMessages = m_mapCacheMessage.extract(type->first))
    for (const MessageObject& message : storedMessages.mapped())
      if (module->alive()) module->HandleMessage(message.msg, message.args);
  return module->alive() ? module.get() : nullptr;
}

void ModuleManager::ReleaseModule(BusinessModule* module) {
  if (!module) return Debuger::LogError(kTag, "ReleaseModule() module = null!");
  const auto at =
      std::find_if(m_mapModules.begin(), m_mapModules.end(), [&](auto& m) { return m.get() == module; });
  if (at == m_mapModules.end())
    return Debuger::LogError(kTag, "ReleaseModule() the module was not created here: name = {}",
                             module->Name());
  Debuger::Log(kTag, "ReleaseModule() name = {}", module->Name());
  // This copy keeps the module in existence after erase, which also makes `at` invalid.
  const auto released = *at;
  m_mapModules.erase(at);
  Retire(released);
}

void ModuleManager::ReleaseAll() {
  // Copies of an event share its listeners, so dropping the table alone would leave them active in
  // copies held elsewhere.
  for (auto& [name, table] : m_mapPreListenEvents) table.Clear();
  m_mapPreListenEvents.clear();
  m_mapCacheMessage.clear();
  const auto modules = m_mapModules;  // modules may still use each other while they are released
  // Skips a module that another one's Release has already released.
  for (auto& module : modules)
    if (module->alive()) Retire(module);
  m_mapModules.clear();
}

void ModuleManager::Retire(std::shared_ptr<BusinessModule> module) {
  tryCall(module->Name(), [&] { module->Release(); });
  // Comes after Release, which thus still runs on a living module. From here on GetModule no
  // longer returns it.
  module->retire();
  loop().atStepEnd(*this, [module] {});  // destroys it later: one of its operations may be the caller
}

BusinessModule* ModuleManager::GetModule(std::string_view name) const {
  for (auto& module : m_mapModules)
    if (module->alive() && module->Name() == name) return module.get();
  return nullptr;
}

void ModuleManager::Send(std::string_view target, std::string_view msg, Args args) {
  if (BusinessModule* module = GetModule(target)) return module->HandleMessage(msg, args);
  Debuger::LogWarning(kTag,
                      "SendMessage() no such module yet, storing the message: target:{}, msg:{}, {} args",
                      target, msg, args.size());
  if (!KnowsType(target)) {
    std::vector<std::string_view> names;
    for (const auto& [name, create] : types_) names.push_back(name);
    Debuger::LogWarning(kTag, "no module is called {}; nearest: {}", target, nearestName(target, names));
  }
  constexpr size_t kMaxStoredMessages = 20;
  auto& messages = m_mapCacheMessage[std::string(target)];
  // The oldest message makes room: the 21st pushes out the first.
  if (messages.size() == kMaxStoredMessages) messages.erase(messages.begin());
  messages.push_back({std::string(msg), std::move(args)});
}

ModuleEvent ModuleManager::Event(std::string_view target, std::string_view type) {
  if (BusinessModule* module = GetModule(target)) return module->Event(type);
  Debuger::LogWarning(kTag, "Event() no such module yet, storing the listeners: target:{}, event:{}", target,
                      type);
  // The returned copy shares its listeners with the stored event, so listeners added to it reach
  // the module later.
  return m_mapPreListenEvents[std::string(target)].GetEvent(type);
}
