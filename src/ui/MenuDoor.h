#pragma once
#include <algorithm>
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

/// The name of a door. Those in the list are all there are: another one doesn't compile, and the layout check
/// refuses it.
class Door {
 public:
  static constexpr std::string_view kNames[] = {
      "achievements", "coin store",     "cue boxes",      "cue energy", "daily bonus",
      "daily tasks",  "delete account", "festival",       "friends",    "gem store",
      "hamper",       "mail",           "offers",         "packs",      "piggy bank",
      "profile",      "prize wheel",    "ranking",        "settings",   "shop",
      "support",      "tutorial",       "version update", "videos",     "VIP"};
  static constexpr bool Known(std::string_view name) {
    return std::find(std::begin(kNames), std::end(kNames), name) != std::end(kNames);
  }
  consteval Door(const char* name) : name_(name) {
    if (!Known(name)) throw "no such door: add it to the list";
  }
  constexpr std::string_view name() const { return name_; }

 private:
  std::string_view name_;
};

/// What the menu's buttons lead to, and the signs on them. The feature that owns a screen hangs its door in,
/// at start-up or while it has something to show:
///   MenuDoor::Hang("ranking", [] { ... });
///   MenuDoor::Badge("mail", 3);
/// A button without a door behind it does nothing: hide it. What needs to be told whom or what to show is no
/// door: call it directly.
class MenuDoor : public Component {
 public:
  FIELDS(Component, to)
  std::string to;

  static void Hang(Door door, std::function<void()> open);
  static void Remove(Door door);
  static bool Has(Door door);
  /// Not while another screen still slides in.
  static void Open(Door door) { Enter(door.name()); }

  // ---- signs. They stay until told otherwise; offline none shows.
  /// On the button that leads there: a number, "!" for -1, nothing for 0.
  static void Badge(Door door, int number);
  static void Badge(Door door, std::string_view sign);  ///< such as 💬
  static void Point(Door door, bool on);                ///< a hand points at it
  static void Shine(Door door, bool on);                ///< light runs over it
  /// The menu's button that leads there; null while it is not shown.
  static Node* ButtonTo(Door door);
  /// The game went on- or offline.
  static void UpdateSigns();

  void Create() override;
  void Enable() override { ShowSigns(); }
  void Check(const LayoutFault& fault) override;

 private:
  static void Enter(std::string_view name);
  void ShowSigns();
};
