#pragma once
#include <algorithm>
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

/// The name of a screen that a `MenuLink` can open. A name that isn't in the list doesn't compile in code,
/// and fails the layout check in a layout.
class ScreenName {
 public:
  static constexpr std::string_view kNames[] = {
      "achievements", "coin store",     "cue boxes",      "cue energy", "daily bonus",
      "daily tasks",  "delete account", "festival",       "friends",    "gem store",
      "hamper",       "mail",           "offers",         "packs",      "piggy bank",
      "profile",      "prize wheel",    "ranking",        "settings",   "shop",
      "support",      "tutorial",       "version update", "videos",     "VIP"};
  static constexpr bool IsKnown(std::string_view name) {
    return std::find(std::begin(kNames), std::end(kNames), name) != std::end(kNames);
  }
  consteval ScreenName(const char* name) : name_(name) {
    if (!IsKnown(name)) throw "no such screen: add it to the list";
  }
  constexpr std::string_view name() const { return name_; }

 private:
  std::string_view name_;
};

/// A button that opens a screen, with its badge and effects. The feature that owns the screen registers it at
/// start-up, or for as long as it has something to show:
///   MenuLink::Register("ranking", [] { ... });
///   MenuLink::SetBadge("mail", 3);
/// A button does nothing while its screen isn't registered, so hide it then. A screen that needs parameters
/// has no link: open it directly.
class MenuLink : public Component {
 public:
  FIELDS(Component, to)
  std::string to;  ///< name of the screen

  static void Register(ScreenName screen, std::function<void()> open);
  static void Remove(ScreenName screen);
  static bool IsRegistered(ScreenName screen);
  /// Opens the screen, unless another screen is still sliding in.
  static void Open(ScreenName screen) { OpenByName(screen.name()); }

  // ---- badges and effects: they stay until they are changed, and are hidden offline
  /// Sets the badge of the button that opens the screen: a number, "!" for -1, no badge for 0.
  static void SetBadge(ScreenName screen, int number);
  static void SetBadge(ScreenName screen, std::string_view sign);  ///< such as 💬
  static void ShowPointingHand(ScreenName screen, bool on);        ///< a hand points at the button
  static void SetShining(ScreenName screen, bool on);              ///< light runs over the button
  /// Returns the menu button that opens the screen; null while the button is not shown.
  static Node* FindButton(ScreenName screen);
  /// Refreshes all badges and effects. Call when the tutorial has ended: until then, the pointing hands are
  /// hidden.
  static void UpdateBadgesAndEffects();

  void Create() override;
  void Enable() override { ShowBadgeAndEffects(); }
  void Check(const LayoutFault& fault) override;

 private:
  static void OpenByName(std::string_view name);
  void ShowBadgeAndEffects();
};
