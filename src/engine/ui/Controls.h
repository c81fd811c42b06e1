#pragma once
#include <array>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

class ScrollView;

/// A button, with a touch area of at least 44 × 44 units. While a press may still become a click, the button
/// is drawn at 96 % of its size and 85 % of its brightness. In a list, drags that begin on the button scroll
/// the list.
class Button : public Component {
 public:
  FIELDS(Component, click, sound, normalSprite, leaves)

  Action click;  ///< called at each click, before `onClick`
  std::string sound = "button_click";
  std::string normalSprite;  ///< the sprite from the layout; `spriteName` of the node's Sprite may change
  bool leaves = false;       ///< a close button: quick taps can close one screen after another
  Signal<> onClick;          ///< further handlers, added by code
  static std::function<void(std::string_view sound)> playSound;  ///< set by the game
  /// Plays the sound of a click. Buttons and toggles do this by themselves; other controls have to call it.
  static void PlayClick(std::string_view sound = "button_click") {
    if (playSound && !sound.empty()) playSound(sound);
  }

  void setClickable(bool on);  ///< false: grey, ignores clicks
  bool isClickable() const { return isClickable_; }
  void Create() override;
  void Check(const LayoutFault& fault) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;
  void OnClick() override;
  void Disable() override;

 private:
  void showPressed(bool pressed);
  ScrollView* surroundingList() const;
  bool isClickable_ = true, isShownPressed_ = false;
  Vec3 scaleBefore_{1}, scalePressed_{1};
  Color colorBefore_, colorPressed_;
};

/// A switch. Of all toggles in a panel with the same `group`, at most one is on.
class Toggle : public Component {
 public:
  FIELDS(Component, on, group, shownWhenOn, shownWhenOff, knob, knobWay, spriteOn, spriteOff, label, colorOn,
         colorOff, changed)
  bool on = false;
  int group = 0;  ///< 0: no group
  Maybe<Node> shownWhenOn, shownWhenOff;
  Maybe<Node> knob;  ///< moves to x = `knobWay` when on, to -`knobWay` when off
  float knobWay = 13;
  std::string spriteOn, spriteOff;  ///< for the node's own sprite, which doesn't change if `spriteOn` is ""
  Maybe<Label> label;               ///< changes its colour with the state
  Color colorOn{0.165f, 0.086f, 0, 1}, colorOff{1, 0.973f, 0.902f, 1};
  Action changed;         ///< called after the player has pressed the switch
  Signal<bool> onChange;  ///< also after `set`, unless `notify` is false

  void set(bool on, bool notify = true);
  void Create() override;
  /// SetItemVisible on the dialog activates both `shownWhenOn` and `shownWhenOff`. This hides one of them
  /// again.
  void Enable() override { show(/*sliding=*/false); }
  void OnClick() override;

 private:
  void show(bool sliding);
};

/// Shows a value from 0 to 1 with a filled sprite. If it has a thumb, the player can change the value.
class Slider : public Component {
 public:
  FIELDS(Component, fillSprite, thumb, vertical, value)
  Maybe<Sprite> fillSprite;
  Maybe<Node> thumb;
  bool vertical = false;
  float value = 0;         ///< initial value from the layout; code calls `setValue`
  Signal<float> onChange;  ///< only when the player changes the value

  void setValue(float value);  ///< clamped to 0..1
  void Create() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

 private:
  void moveToFinger();
  void show();
};

enum class Keyboard { Text, Number, Email, Password };
std::span<const std::string_view> EnumNames(Keyboard);

/// A field in which the player types one or more lines. Only one field has the keyboard at a time.
class Input : public Component {
 public:
  FIELDS(Component, label, hint, limit, lines, keyboard, hintColor)
  Ref<Label> label;  ///< shows the text
  std::string hint;  ///< shown while the field is empty and not focused
  int limit = 0;     ///< largest number of code points; 0: no limit
  int lines = 1;     ///< 1: a single line; more: "enter" begins a new line
  Keyboard keyboard = Keyboard::Text;
  Color hintColor{0.788f, 0.835f, 1, 1};
  Signal<const std::string&> onChange;  ///< only when the player types
  Signal<const std::string&> onSubmit;

  static Input* current();  ///< the field that has the keyboard, or null
  const std::string& text() const { return text_; }
  void setText(std::string_view text);  ///< doesn't call `onChange`
  void focus();
  void blur();
  bool focused() const { return current() == this; }
  void typed(std::string_view utf8);  ///< called with each text from the keyboard
  void erase();                       ///< removes the last character with all its code points
  void submit();                      ///< "enter": sends the text, or begins a new line

  void Create() override;
  void Update(float dt) override;
  void OnClick() override;
  void Disable() override;

 private:
  void show();
  std::string text_;
  Color textColor_;
  Ref<Node> caret_;
};

/// Places its children in rows and columns, once at the start and with each call of `layOut`. The first child
/// is at the grid's own position.
class Grid : public Component {
 public:
  FIELDS(Component, cell, perLine, vertical, hideInactive, atStart)
  Vec2 cell{100, 100};       ///< distances between neighbours, design units
  int perLine = 0;           ///< children in a line; 0: all of them
  bool vertical = false;     ///< lines run down instead of to the right
  bool hideInactive = true;  ///< inactive children take no space
  bool atStart = false;      ///< moves the grid to the beginning of its list, at the upper or left edge
  /// Returns whether the first child comes before the second. Not set: the children keep their order.
  std::function<bool(const Node&, const Node&)> order;
  void layOut();
  void Start() override { layOut(); }
};
