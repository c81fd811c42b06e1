#pragma once
#include <array>

#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

/// A press target with handlers. Pressed: 0.96 size, 85 % brightness. Disabled: drawn in greys, refuses presses.
class Button : public Component {
 public:
  FIELDS(Component, click, sound, normalSprite)

  Action click;              ///< from the layout
  std::string sound = "button_click";
  std::string normalSprite;  ///< kept apart from the shown one: tabs set both
  Signal<> onClick;          ///< further handlers, added and removed while running
  static std::function<void(std::string_view sound)> playSound;  ///< the game's sound manager

  void setEnabledLook(bool on);
  bool enabledLook() const { return on_; }
  void OnPress(bool down) override;
  void OnClick() override;
  void Disable() override;

 private:
  bool on_ = true, pressed_ = false;
};

/// On or off; of one `group` at most one is on.
class Toggle : public Component {
 public:
  FIELDS(Component, on, group, shownWhenOn, shownWhenOff, changed)
  bool on = false;
  int group = 0;  ///< 0: stands alone
  Maybe<Node> shownWhenOn, shownWhenOff;
  Action changed;
  Signal<bool> onChange;

  void set(bool on, bool tell = true);
  void Start() override;
  void OnClick() override;
};

/// A value from 0 to 1 shown by a filled sprite, and changed by the finger when it has a thumb.
class Slider : public Component {
 public:
  FIELDS(Component, fillSprite, thumb, vertical)
  Maybe<Sprite> fillSprite;
  Maybe<Node> thumb;
  bool vertical = false;
  Signal<float> onChange;

  float value() const { return value_; }
  void setValue(float value);  ///< clamped to 0..1
  void Start() override;
  void OnPress(bool down) override;
  void OnDrag(Vec2 pixels) override;

 private:
  void follow();
  float value_ = 0;
};

enum class Keyboard { Text, Number, Email, Password };
std::span<const std::string_view> EnumNames(Keyboard);

/// A line (or more) of typed text.
class Input : public Component {
 public:
  FIELDS(Component, label, hint, limit, lines, keyboard)
  Ref<Label> label;
  std::string hint;
  int limit = 0;  ///< characters; 0: none
  int lines = 1;
  Keyboard keyboard = Keyboard::Text;
  Signal<const std::string&> onChange;  ///< typed by the player
  Signal<const std::string&> onSubmit;

  const std::string& text() const { return text_; }
  void setText(std::string_view text);  ///< without signalling
  void focus();
  void blur();
  bool focused() const;
  void typed(std::string_view utf8);  ///< the input manager's hand-over
  void erase();
  void submit();

  void Start() override;
  void Update(float dt) override;
  void OnClick() override;
  void Disable() override;

 private:
  void show();
  std::string text_;
};

/// Children in rows and columns, laid out on call.
class Grid : public Component {
 public:
  FIELDS(Component, cell, perLine, vertical, hideInactive)
  Vec2 cell{100, 100};
  int perLine = 0;        ///< items in a line before the next begins; 0: one line
  bool vertical = false;  ///< lines run down instead of right
  bool hideInactive = true;
  std::function<bool(const Node&, const Node&)> order;  ///< own order
  void layOut();
  void Start() override { layOut(); }
};
