#pragma once
#include <functional>
#include <vector>

#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"

/// A letter of gingerbread. One that the player lacks is dark.
class LetterItem : public Component {
 public:
  FIELDS(Component, letterSprite, numLabel)
  Ref<Sprite> letterSprite;
  Ref<Label> numLabel;

  int Id() const { return id_; }
  /// `showNum`: how many there are, from two on.
  void UpdateUi(int letter, int64_t num, bool showNum = false);
  void OnClick() override {
    if (onClickLetter) onClickLetter(*this);
  }
  std::function<void(LetterItem&)> onClickLetter;

 private:
  int id_ = 0;
};

/// A letter and how many of it the player chooses.
class LetterChangeableItem : public Component {
 public:
  FIELDS(Component, letterSprite, numLabel, minus, plus, row)
  Maybe<Sprite> letterSprite;
  Ref<Label> numLabel;
  Ref<Button> minus, plus;
  Maybe<Sprite> row;  ///< lights up once something is chosen

  void Create() override;
  /// `owned`: no more than these can be chosen, and they are told; below 0: no end.
  void UpdateData(int letter, int64_t num, int64_t owned = -1);
  int Id() const { return id_; }
  int64_t Num() const { return num_; }
  void OneKeyMax();
  std::function<void()> OnChangeNum;

 private:
  void Change(int64_t num);
  void UpdateUi();
  int id_ = 0;
  int64_t num_ = 0, owned_ = -1;
};

/// Letters side by side, as wide as their place allows.
class LetterWord : public Component {
 public:
  FIELDS(Component, pitch, room)
  float pitch = 42, room = 170;  ///< from one letter to the next at most; all of them

  /// Those that the player lacks are dark.
  void Show(const std::vector<int>& letters, const std::vector<bool>& has);
  const std::vector<Ref<LetterItem>>& Letters() const { return letters_; }

 private:
  std::vector<Ref<LetterItem>> letters_;
};
