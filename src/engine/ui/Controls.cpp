#include "engine/ui/Controls.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Loop.h"
#include "engine/base/Utf8.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"
#include "engine/scene/Resources.h"
#include "engine/ui/ScrollView.h"

namespace {
constexpr std::string_view kKeyboards[] = {"Text", "Number", "Email", "Password"};
constexpr float kSmallestTouchSize = 44;  // design units
constexpr float kPressedScale = 0.96f, kPressedBrightness = 0.85f;
constexpr float kKnobSlideTime = 0.12f;  // seconds

/// Makes the node's widget touchable, on an area that is large enough for a finger.
void makeTouchable(Node& node) {
  Widget* widget = node.get<Widget>();
  if (!widget) return;
  widget->touch = true;
  const bool isSmall = widget->size.x < kSmallestTouchSize || widget->size.y < kSmallestTouchSize;
  if (isSmall && widget->touchSize == Vec2(0))
    widget->touchSize = {std::max(widget->size.x, kSmallestTouchSize),
                         std::max(widget->size.y, kSmallestTouchSize)};
}

// ---- typed characters

/// Returns the index of the last character's first byte.
size_t lastCharacterStart(std::string_view text) {
  for (size_t at = text.size(); at > 0; --at)
    if (!isInsideCharacter(text[at - 1])) return at - 1;
  return 0;
}
char32_t lastCharacter(std::string_view text) {
  text.remove_prefix(lastCharacterStart(text));
  return takeCharacter(text);
}
bool isHalfOfFlag(char32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; }
}  // namespace

// ---- button

std::function<void(std::string_view)> Button::playSound;

void Button::Create() {
  makeTouchable(node());
  if (const Sprite* sprite = node().get<Sprite>(); sprite && normalSprite.empty())
    normalSprite = sprite->spriteName;
}

void Button::Check(const LayoutFault& fault) {
  if (!sound.empty() && !findSound(sound)) fault("sound", "no sound " + sound);
}

void Button::setClickable(bool on) {
  if (isClickable_ == on) return;
  isClickable_ = on;
  for (Widget* widget : node().allBelow<Widget>()) widget->setGrey(!on);
}

/// Shows the button pressed or released. A release restores scale and colour only if nothing else has changed
/// them since the press, such as a tween.
void Button::showPressed(bool pressed) {
  if (pressed == isShownPressed_) return;
  isShownPressed_ = pressed;
  Widget* widget = node().get<Widget>();
  if (pressed) {
    scaleBefore_ = node().scale();
    scalePressed_ = scaleBefore_ * kPressedScale;
    node().setScale(scalePressed_);
    if (!widget) return;
    colorBefore_ = widget->color;
    colorPressed_ = {colorBefore_.r * kPressedBrightness, colorBefore_.g * kPressedBrightness,
                     colorBefore_.b * kPressedBrightness, colorBefore_.a};
    widget->color = colorPressed_;
  } else {
    if (node().scale() == scalePressed_) node().setScale(scaleBefore_);
    if (widget && widget->color.withAlpha(1) == colorPressed_.withAlpha(1))
      widget->color = colorBefore_.withAlpha(widget->color.a);
  }
}

/// Returns the list that the button is in; null if the button has a DragScroll, which then handles drags.
ScrollView* Button::surroundingList() const {
  return node().get<DragScroll>() ? nullptr : node().above<ScrollView>();
}

void Button::OnPress(bool down) {
  if (ScrollView* list = surroundingList()) list->press(down);
  showPressed(down && isClickable_);
}
bool Button::OnDrag(Vec2 pixels) {
  ScrollView* list = surroundingList();
  const bool scrolls = list && list->drag(pixels);
  showPressed(isClickable_ && !scrolls && touch().isClickSoFar());
  return scrolls;
}
void Button::OnClick() {
  if (!isClickable_) return;
  PlayClick(sound);
  if (click) tryCall(node().path() + " click", click);
  onClick();
}
void Button::Disable() { showPressed(false); }

// ---- toggle

void Toggle::Create() {
  makeTouchable(node());
  show(/*sliding=*/false);
}

void Toggle::set(bool wanted, bool notify) {
  if (on == wanted) return;
  on = wanted;
  if (on && group) {
    const Panel* panel = node().above<Panel>();
    for (Toggle* other : (panel ? panel->node() : node()).allBelow<Toggle>())
      if (other != this && other->group == group) other->set(false, notify);
  }
  show(/*sliding=*/node().activeInTree());
  if (notify) onChange(on);
}

void Toggle::show(bool sliding) {
  if (shownWhenOn) shownWhenOn->setActive(on);
  if (shownWhenOff) shownWhenOff->setActive(!on);
  if (Sprite* sprite = node().get<Sprite>(); sprite && !spriteOn.empty())
    sprite->setSprite(on ? spriteOn : spriteOff);
  if (label) label->color = (on ? colorOn : colorOff).withAlpha(label->alpha());
  if (!knob) return;
  const float x = on ? knobWay : -knobWay;
  if (sliding)
    tween(*this, localX(*knob), x, kKnobSlideTime).realTime();
  else
    knob->setX(x);
}

void Toggle::OnClick() {
  if (on && group) return;  // in a group, only another toggle switches this one off
  Button::PlayClick();
  set(!on);
  if (changed) changed();
}

// ---- slider

void Slider::Create() {
  if (thumb) makeTouchable(node());
  value = std::clamp(value, 0.0f, 1.0f);
  show();
}

void Slider::setValue(float wanted) {
  wanted = std::isfinite(wanted) ? std::clamp(wanted, 0.0f, 1.0f) : 0;
  if (value == wanted) return;
  value = wanted;
  show();
}

void Slider::show() {
  if (fillSprite) fillSprite->fillAmount = value;
  const Widget* track = node().get<Widget>();
  if (!thumb || !track) return;
  const Rect r = track->localRect();
  if (vertical)
    thumb->setY(r.y + r.h * value);
  else
    thumb->setX(r.x + r.w * value);
}

void Slider::moveToFinger() {
  const Widget* track = node().get<Widget>();
  if (!thumb || !track) return;
  const Rect r = track->localRect();
  const Vec2 finger = touch().pointOn(node());
  const float before = value;
  setValue(vertical ? (finger.y - r.y) / std::max(r.h, 1.0f) : (finger.x - r.x) / std::max(r.w, 1.0f));
  if (value != before) onChange(value);
}
void Slider::OnPress(bool down) {
  if (!down) return;
  touch().dragFromFirstPixel();
  moveToFinger();
}
bool Slider::OnDrag(Vec2) {
  moveToFinger();
  return true;
}

// ---- input

std::span<const std::string_view> EnumNames(Keyboard) { return kKeyboards; }

namespace {
Ref<Input>& keyboardOwner() {
  static Ref<Input>& owner = *new Ref<Input>;
  return owner;
}
}  // namespace

Input* Input::current() { return keyboardOwner().get(); }

void Input::Create() {
  makeTouchable(node());
  if (!label) return;
  label->literal = true;
  textColor_ = label->color;
  show();
}

void Input::setText(std::string_view value) {
  if (text_ == value) return;
  text_ = value;
  show();
}

void Input::focus() {
  if (focused()) return;
  if (Input* other = current()) other->blur();
  keyboardOwner() = this;
  if (!caret_ && label) {
    caret_ = &Node::create("caret", &label->node());
    Label& line = caret_->add<Label>();
    line.fontSize = label->fontSize;
    line.weight = Weight::Regular;
    line.color = textColor_;
    line.depth = label->depth + 1;
    line.setText("|");
  }
  show();
}

void Input::blur() {
  if (!focused()) return;
  keyboardOwner() = nullptr;
  show();
}

void Input::typed(std::string_view utf8) {
  std::string accepted;
  for (char c : utf8) {
    if (keyboard == Keyboard::Number && (c < '0' || c > '9')) continue;
    if (c == '\r' || (lines <= 1 && c == '\n')) continue;
    accepted += c;
  }
  if (limit > 0) {
    std::string_view excess = accepted;  // the characters beyond the limit
    for (int free = limit - countCharacters(text_); free > 0 && !excess.empty(); --free)
      takeCharacter(excess);
    accepted.resize(accepted.size() - excess.size());
  }
  if (accepted.empty()) return;
  text_ += accepted;
  show();
  onChange(text_);
}

void Input::erase() {
  if (text_.empty()) return;
  const auto removeLast = [&] {
    const char32_t c = lastCharacter(text_);
    text_.resize(lastCharacterStart(text_));
    return c;
  };
  constexpr char32_t kJoiner = 0x200D;  // joins several emojis into one
  // What the player sees as one character may be several code points: the two letters of a flag; a character
  // and the accents or the skin tone behind it; joined emojis.
  char32_t removed = removeLast();
  if (isHalfOfFlag(removed) && !text_.empty() && isHalfOfFlag(lastCharacter(text_))) removeLast();
  while (!text_.empty() && (extendsCharacter(removed) || lastCharacter(text_) == kJoiner))
    removed = removeLast();
  show();
  onChange(text_);
}

void Input::submit() {
  if (lines > 1) return typed("\n");
  const std::string sent = text_;
  blur();
  onSubmit(sent);
}

void Input::show() {
  if (!label) return;
  std::string shown = text_;
  if (keyboard == Keyboard::Password) {
    shown.clear();
    for (int i = countCharacters(text_); i > 0; --i) shown += "•";
  }
  // Spaces at the end of a text have no width, and the caret would be drawn before them. An invisible
  // character behind them prevents that.
  if (focused() && shown.ends_with(' ')) shown += "\u200B";
  const bool showsHint = shown.empty() && !focused();
  label->color = (showsHint ? hintColor : textColor_).withAlpha(label->color.a);
  label->setText(showsHint ? hint : shown);
  // When the text is too long for its label, show the end, where the player types.
  constexpr size_t kLongestCharacter = 4;  // bytes
  if (focused() && lines <= 1 && label->size.x > 0)
    while (shown.size() > kLongestCharacter && label->textSize().x > label->size.x) {
      size_t second = 1;  // start of the second character
      while (second < shown.size() && isInsideCharacter(shown[second])) ++second;
      shown.erase(0, second);
      label->setText(shown);
    }
  // When the text is too high for its box, show the last lines while the player types, and the first lines
  // afterwards.
  if (const Widget* box = node().get<Widget>(); box && lines > 1)
    while (label->size.y > box->size.y && shown.find('\n') != shown.npos) {
      if (focused())
        shown.erase(0, shown.find('\n') + 1);
      else
        shown.resize(shown.rfind('\n'));
      label->setText(shown);
    }
  // This disables the label, not its node: when SetItemVisible shows a screen, it activates all nodes below,
  // and the caret would appear.
  if (caret_) caret_->get<Label>()->setEnabled(focused());
}

void Input::Update(float) {
  if (!focused() || !caret_ || !label) return;
  const Vec2 end = label->caretPosition();
  caret_->setPosition({end.x, end.y + label->fontSize * Fonts::kCapHeight / 2, 0});
  // Blinks once per second.
  caret_->get<Label>()->setAlpha(std::fmod(clockNow().real, 1.0) < 0.6 ? 1.0f : 0.0f);
}

void Input::OnClick() { focus(); }
void Input::Disable() { blur(); }

// ---- grid

void Grid::layOut() {
  std::vector<Node*> items;
  for (auto& child : node().children())
    if (!hideInactive || child->activeSelf()) items.push_back(child.get());
  if (order) std::stable_sort(items.begin(), items.end(), [&](Node* a, Node* b) { return order(*a, *b); });
  for (int i = 0; i < int(items.size()); ++i) {
    const int line = perLine > 0 ? i / perLine : 0, inLine = perLine > 0 ? i % perLine : i;
    const int column = vertical ? line : inLine, row = vertical ? inLine : line;
    items[size_t(i)]->setPosition(
        {float(column) * cell.x, float(-row) * cell.y, items[size_t(i)]->position().z});
  }
  ScrollView* list = node().above<ScrollView>();
  if (!list) return;
  if (atStart) {
    const Rect view = list->viewAtStart();
    // Each line is centred in the list. `toFirst`: distance from the middle of a line to the line's first
    // child, in cells.
    const float toFirst = 0.5f * float(perLine > 0 ? perLine - 1 : 0);
    node().setPosition(list->vertical ? Vec3(-toFirst * cell.x, view.y + view.h - cell.y / 2, 0)
                                      : Vec3(view.x + cell.x / 2, toFirst * cell.y, 0));
  }
  list->contentChanged();
}
