#pragma once
#include <functional>
#include <vector>

#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"

/// A gingerbread letter. It is grey if the player doesn't have it.
class LetterItem : public Component {
 public:
  FIELDS(Component, letterSprite, numLabel)
  Ref<Sprite> letterSprite;
  Ref<Label> numLabel;

  int Id() const { return id_; }
  /// `showNum`: shows the number if it is 2 or more.
  void UpdateUi(int letter, int64_t num, bool showNum = false);
  void OnClick() override {
    if (onClickLetter) onClickLetter(*this);
  }
  std::function<void(LetterItem&)> onClickLetter;

 private:
  int id_ = 0;
};

/// Lets the player choose how many of a letter to buy or sell.
class LetterChangeableItem : public Component {
 public:
  FIELDS(Component, letterSprite, numLabel, minus, plus, row)
  Maybe<Sprite> letterSprite;
  Ref<Label> numLabel;
  Ref<Button> minus, plus;
  Maybe<Sprite> row;  ///< bright when the number is above 0

  void Create() override;
  /// `num`: the number that is chosen at first. `owned`: the largest number that the player can choose, which
  /// is shown, too; below 0: a fixed limit that isn't shown.
  void UpdateData(int letter, int64_t num, int64_t owned = -1);
  int Id() const { return id_; }
  int64_t Num() const { return num_; }
  void OneKeyMax();  ///< chooses all letters that the player owns
  std::function<void()> OnChangeNum;

 private:
  void Change(int64_t num);
  void UpdateUi();
  int id_ = 0;
  int64_t num_ = 0, owned_ = -1;
};

/// Shows a word. Its letters become smaller if the word would be too wide.
class LetterWord : public Component {
 public:
  FIELDS(Component, pitch, room)
  float pitch = 42, room = 170;  ///< largest distance between two letters; largest width of the word

  /// `has`: whether the player has each letter. Missing letters are grey.
  void Show(const std::vector<int>& letters, const std::vector<bool>& has);
  const std::vector<Ref<LetterItem>>& Letters() const { return letters_; }

 private:
  std::vector<Ref<LetterItem>> letters_;
};
