#include "core/module/BusinessModule.h"

#include "core/log/DebugerExtension.h"
#include "engine/base/Names.h"

BusinessModule::BusinessModule() { ANSWERS(Show) }

const std::string& BusinessModule::Name() const {
  if (m_name.empty()) m_name = className(typeid(*this));
  return m_name;
}

void BusinessModule::Release() { DebugerExtension::Log(*this, "Release"); }
void BusinessModule::Show(const Arg&) { DebugerExtension::Log(*this, "Show()"); }
void BusinessModule::OnModuleMessage(std::string_view msg, const Args& args) {
  std::vector<std::string_view> known;
  for (const auto& [name, answer] : answers_) known.push_back(name);
  DebugerExtension::LogWarning(*this, "OnModuleMessage() msg:{}, {} args: it has no answer; nearest: {}", msg,
                               args.size(), nearestName(msg, known));
}

void BusinessModule::HandleMessage(std::string_view msg, const Args& args) {
  const auto answer = answers_.find(msg);
  tryCall(Name(), [&] {
    if (answer == answers_.end())
      OnModuleMessage(msg, args);
    else if (!answer->second(args))
      DebugerExtension::LogError(*this, "message {} does not take these {} arguments", msg, args.size());
  });
}
