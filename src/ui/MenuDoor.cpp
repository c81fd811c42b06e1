#include "ui/MenuDoor.h"

#include <map>

#include "engine/ui/Controls.h"
#include "ui/NotYet.h"

namespace {
std::map<std::string, std::function<void()>, std::less<>>& doors() {
  static auto& doors = *new std::map<std::string, std::function<void()>, std::less<>>;
  return doors;
}
}  // namespace

void MenuDoor::Hang(std::string_view name, std::function<void()> open) {
  doors().insert_or_assign(std::string(name), std::move(open));
}
void MenuDoor::Remove(std::string_view name) {
  if (const auto at = doors().find(name); at != doors().end()) doors().erase(at);
}
bool MenuDoor::Has(std::string_view name) { return doors().contains(name); }

void MenuDoor::Open(std::string_view name) {
  const auto at = doors().find(name);
  if (at == doors().end()) return NotYet(name);
  const auto open = at->second;  // it may take its own door away
  open();
}

void MenuDoor::Create() {
  if (auto* button = node().get<Button>()) button->onClick.connect(*this, [this] { Open(to); });
}
