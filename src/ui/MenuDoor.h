#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

/// What the menu's buttons lead to. The feature that owns a screen hangs its door in, at start-up or while it
/// has something to show:
///   MenuDoor::Hang("ranking", [] { ... });
/// A button without a door behind it says that the screen is not there yet.
class MenuDoor : public Component {
 public:
  FIELDS(Component, to)

  std::string to;

  static void Hang(std::string_view name, std::function<void()> open);
  static void Remove(std::string_view name);
  static bool Has(std::string_view name);
  static void Open(std::string_view name);

  void Create() override;
};
