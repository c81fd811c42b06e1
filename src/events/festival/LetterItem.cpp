/*
 * Draws festival letters in three ways: singly, in a picker for a number, and as a word. In the
 * picker, both buttons and `OneKeyMax` go through `Change`, which limits the number, redraws, and
 * calls `OnChangeNum` last, so a listener already reads the new `Num()`. `UpdateData` sets the
 * start values without that call. A word keeps the letter nodes that it has made, reuses them for
 * the next word, and hides the surplus ones.
 */
#include "events/festival/LetterItem.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/values/Var.h"
#include "engine/scene/Scenes.h"
#include "ui/SpriteName.h"

namespace {
constexpr Color kChosenColor{1, 0.886f, 0.478f, 1}, kNoneColor{0.788f, 0.835f, 1, 1};

void SetLetterImage(const Ref<Sprite>& sprite, int letter) {
  SpriteName::UpdateUISpriteName(Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter, sprite);
}
}  // namespace

void LetterItem::UpdateUi(int letter, int64_t num, bool showNum) {
  id_ = letter;
  SetLetterImage(letterSprite, letter);
  // A missing letter is grey and half transparent.
  letterSprite->setGrey(num <= 0);
  letterSprite->setAlpha(num > 0 ? 1 : 0.5f);
  numLabel->node().setActive(showNum && num > 1);
  numLabel->setText(std::to_string(num));
}

void LetterChangeableItem::Create() {
  minus->onClick.connect(*this, [this] { Change(num_ - 1); });
  plus->onClick.connect(*this, [this] { Change(num_ + 1); });
}

void LetterChangeableItem::UpdateData(int letter, int64_t num, int64_t owned) {
  id_ = letter;
  num_ = num;
  owned_ = owned;
  UpdateUi();
}

void LetterChangeableItem::OneKeyMax() {
  // Without this check, a negative `owned_` would be clamped to 0 and clear the player's choice.
  if (owned_ > 0) Change(owned_);
}

void LetterChangeableItem::Change(int64_t num) {
  constexpr int64_t kMaxNum = 99;
  // Also stops the buttons at the ends: with 3 owned and 3 chosen, plus asks for 4, gets 3, and
  // the next line returns without a callback. An `owned_` of 0 is a real limit.
  num = std::clamp<int64_t>(num, 0, owned_ >= 0 ? owned_ : kMaxNum);
  if (num == num_) return;
  num_ = num;
  UpdateUi();
  if (OnChangeNum) OnChangeNum();
}

void LetterChangeableItem::UpdateUi() {
  if (letterSprite) SetLetterImage(letterSprite.get(), id_);
  numLabel->setText(owned_ >= 0 ? fmt::format("{}/{}", num_, owned_) : std::to_string(num_));
  numLabel->color = num_ > 0 ? kChosenColor : kNoneColor;
  minus->node().get<Widget>()->setAlpha(num_ > 0 ? 1 : 0.4f);
  plus->node().get<Widget>()->setAlpha(owned_ < 0 || num_ < owned_ ? 1 : 0.4f);
  if (row) row->setSprite(num_ > 0 ? "kit:row_own" : "kit:row");
}

void LetterWord::Show(const std::vector<int>& letters, const std::vector<bool>& has) {
  constexpr float kLetterWidth = 68;  // width at scale 1
  // Unlike single letters, the letters of a word can't be tapped.
  while (letters_.size() < letters.size()) {
    Node* made = instantiate("Brenn/_Festival/LetterItem", &node());
    made->setName("LetterItem" + std::to_string(letters_.size()));
    made->get<LetterItem>()->letterSprite->node().get<Widget>()->touch = false;
    made->get<Widget>()->touch = false;
    letters_.push_back(made->get<LetterItem>());
  }
  // With the default values, 4 letters keep the pitch of 42, because 170 / 4 = 42.5. 5 letters get
  // 170 / 5 = 34 and so half size. The `max` prevents a division by zero for an empty word.
  const float step = std::min(pitch, room / float(std::max<size_t>(letters.size(), 1)));
  for (size_t i = 0; i < letters_.size(); ++i) {
    Node& letter = letters_[i]->node();
    letter.setActive(i < letters.size());
    if (i >= letters.size()) continue;
    letter.setScale(step / kLetterWidth);
    // Centres the word on x = 0: three letters at step 42 stand at -42, 0 and 42.
    letter.setX((float(i) - float(letters.size() - 1) / 2) * step);
    // `has` needs an entry for each letter. Its value becomes the number 1 or 0, which decides
    // between coloured and grey.
    letters_[i]->UpdateUi(letters[i], /*num=*/has[i]);
  }
}
