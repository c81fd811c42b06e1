#pragma once
#include "engine/ui/Controls.h"
#include "match/chat/PlayChatGroupCtr.h"
#include "ui/panel/BasePanel.h"

class ChatItem;

/// The chat of a match: a window to choose phrases and emojis, and a speech bubble for each player. An online
/// opponent gets the player's message; the computer opponent answers it.
class ChatGroupCtr : public BasePanel {
 public:
  FIELDS(BasePanel, talkBtn, picker, wordsTab, emojiTab, words, wordsGrid, emojis, emojisGrid, self, oppo)
  ACTIONS(BasePanel, OnClose)

  Ref<Button> talkBtn;
  Ref<Node> picker;
  Ref<Toggle> wordsTab, emojiTab;
  Ref<Node> words, emojis;  ///< the two pages
  Ref<Grid> wordsGrid, emojisGrid;
  Ref<PlayChatGroupCtr> self, oppo;

  void Create() override;
  /// Call before a match. Closes the window and both bubbles.
  void _Reset();

  void Show();
  void OnClose();
  bool IOnBackHide() override;
  void Pick(const ChatItem& item);

 private:
  void Fill();  ///< creates the phrases and emojis, once
  void ShowTab();
  void AIResponse(int id);  ///< the computer opponent answers the phrase `id`, if it knows an answer

  bool isFilled_ = false;
  Tween answerDelay_;  // before the computer answers
};

/// A phrase or an emoji that the player can choose.
class ChatItem : public Component {
 public:
  FIELDS(Component, textSprite, emojiSprite)
  Maybe<Label> textSprite;
  Maybe<Sprite> emojiSprite;

  int id = 0, packId = 0;
  Ref<ChatGroupCtr> chatGroupCtr;
  void OnClick() override {
    if (chatGroupCtr) chatGroupCtr->Pick(*this);
  }
};
