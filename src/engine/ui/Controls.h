#pragma once
#include <array>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

class ScrollView;

/// A press target with handlers. Pressed: 0.96 size, 85 % brightness, as long as it would be a click.
/// Disabled: drawn in greys, refuses presses. Its widget is touchable, on at least 44 × 44 units. In a list,
/// drags that begin on it scroll the list.
class Button : public Component {
 public:
  FIELDS(Component, click, sound, normalSprite, leaves)

  Action click;  ///< from the layout
  std::string sound = "button_click";
  std::string normalSprite;  ///< kept apart from the shown one: tabs set both
  bool leaves = false;       ///< the way out: whoever taps on leaves what lies beneath, too
  Signal<> onClick;          ///< further handlers, added and removed while running
  static std::function<void(std::string_view sound)> playSound;  ///< the game's sound manager
  /// Every button and toggle plays it by itself; only a control that is neither has to call it.
  static void PlayClick(std::string_view sound = "button_click") {
    if (playSound && !sound.empty()) playSound(sound);
  }

  void setEnabledLook(bool on);
  bool enabledLook() const { return on_; }
  void Create() override;
  void Check(const LayoutFault& fault) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;
  void OnClick() override;
  void Disable() override;

 private:
  void look(bool pressed);
  ScrollView* list() const;
  bool on_ = true, pressed_ = false;
  Vec3 scaleBefore_{1}, scalePressed_{1};
  Color colorBefore_, colorPressed_;
};

/// On or off; of one `group` in a panel at most one is on.
class Toggle : public Component {
 public:
  FIELDS(Component, on, group, shownWhenOn, shownWhenOff, knob, knobWay, spriteOn, spriteOff, label, colorOn,
         colorOff, changed)
  bool on = false;
  int group = 0;  ///< 0: stands alone
  Maybe<Node> shownWhenOn, shownWhenOff;
  Maybe<Node> knob;  ///< slides to `knobWay` on the right when on, on the left when off
  float knobWay = 13;
  std::string spriteOn, spriteOff;  ///< of the node's own sprite; "": stays
  Maybe<Label> label;               ///< changes its colour with the state
  Color colorOn{0.165f, 0.086f, 0, 1}, colorOff{1, 0.973f, 0.902f, 1};
  Action changed;  ///< by the player
  Signal<bool> onChange;

  void set(bool on, bool tell = true);
  void Create() override;
  void Enable() override { show(false); }  // a dialog that opens again has revived both words
  void OnClick() override;

 private:
  void show(bool sliding);
};

/// A value from 0 to 1 shown by a filled sprite, and changed by the finger when it has a thumb.
class Slider : public Component {
 public:
  FIELDS(Component, fillSprite, thumb, vertical, value)
  Maybe<Sprite> fillSprite;
  Maybe<Node> thumb;
  bool vertical = false;
  float value = 0;         ///< from the layout; set it by `setValue`
  Signal<float> onChange;  ///< by the finger

  void setValue(float value);  ///< clamped to 0..1
  void Create() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

 private:
  void follow();
  void show();
};

enum class Keyboard { Text, Number, Email, Password };
std::span<const std::string_view> EnumNames(Keyboard);

/// A line (or more) of typed text. One at a time has the keyboard.
class Input : public Component {
 public:
  FIELDS(Component, label, hint, limit, lines, keyboard, hintColor)
  Ref<Label> label;
  std::string hint;
  int limit = 0;  ///< characters; 0: none
  int lines = 1;  ///< more than one: "enter" begins a new line
  Keyboard keyboard = Keyboard::Text;
  Color hintColor{0.788f, 0.835f, 1, 1};
  Signal<const std::string&> onChange;  ///< typed by the player
  Signal<const std::string&> onSubmit;

  static Input* current();  ///< the one that has the keyboard
  const std::string& text() const { return text_; }
  void setText(std::string_view text);  ///< without signalling
  void focus();
  void blur();
  bool focused() const { return current() == this; }
  void typed(std::string_view utf8);  ///< the input manager's hand-over
  void erase();                       ///< the last character, however many code points it has
  void submit();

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

/// Children in rows and columns, laid out on call. The first stands at the node's place.
class Grid : public Component {
 public:
  FIELDS(Component, cell, perLine, vertical, hideInactive, atStart)
  Vec2 cell{100, 100};
  int perLine = 0;        ///< items in a line before the next begins; 0: one line
  bool vertical = false;  ///< lines run down instead of right
  bool hideInactive = true;
  bool atStart = false;  ///< stands where the list around begins: below its upper (or beside its left) edge
  std::function<bool(const Node&, const Node&)> order;  ///< own order: is the first before the second?
  void layOut();
  void Start() override { layOut(); }
};
