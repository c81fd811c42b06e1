#pragma once
#include <algorithm>
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

/// The name of a screen that links lead to. A name that isn't in the list doesn't compile, and the layout
/// check refuses it.
class ScreenName {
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
  consteval ScreenName(const char* name) : name_(name) {
    if (!Known(name)) throw "no such screen: add it to the list";
  }
  constexpr std::string_view name() const { return name_; }

 private:
  std::string_view name_;
};

/// A button that opens a screen, and the signs on it. The feature that owns the screen registers it at
/// start-up or while it has something to show:
///   MenuLink::Register("ranking", [] { ... });
///   MenuLink::Badge("mail", 3);
/// A button whose screen isn't registered does nothing: hide it. A screen that needs parameters has no link:
/// call it directly.
class MenuLink : public Component {
 public:
  FIELDS(Component, to)
  std::string to;

  static void Register(ScreenName screen, std::function<void()> open);
  static void Remove(ScreenName screen);
  static bool Has(ScreenName screen);
  /// Not while another screen still slides in.
  static void Open(ScreenName screen) { Enter(screen.name()); }

  // ---- signs. They stay until told otherwise; offline none shows.
  /// On the button that leads there: a number, "!" for -1, nothing for 0.
  static void Badge(ScreenName screen, int number);
  static void Badge(ScreenName screen, std::string_view sign);  ///< such as 💬
  static void Point(ScreenName screen, bool on);                ///< a hand points at it
  static void Shine(ScreenName screen, bool on);                ///< light runs over it
  /// The menu's button that leads there; null while it is not shown.
  static Node* FindButton(ScreenName screen);
  /// The game went on- or offline.
  static void UpdateSigns();

  void Create() override;
  void Enable() override { ShowSigns(); }
  void Check(const LayoutFault& fault) override;

 private:
  static void Enter(std::string_view name);
  void ShowSigns();
};
