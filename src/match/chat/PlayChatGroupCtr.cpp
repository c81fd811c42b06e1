#include "match/chat/PlayChatGroupCtr.h"

#include "core/sound/SoundManager.h"
#include "data/tables/play/ChatData.h"

void PlayChatGroupCtr::Show(int chatId) {
  constexpr float kShownTime = 3;  // s
  const ChatData* phrase = ChatData::GetChatDataById(chatId);
  if (!phrase) return;
  const bool emoji = phrase->m_PackId == ChatData::EMOJIS;
  Hide();  // so that the bubble's animation plays again
  SetItemVisible(&node(), true);
  SetItemVisible(dsp, !emoji);
  SetItemVisible(emojiSprite, emoji);
  // The bubble is as wide as its text. For an emoji, the bubble has its smallest size.
  dsp->setText(emoji ? "" : phrase->m_Talking);
  if (emoji) emojiSprite->setSprite("icons:" + phrase->m_Talking);
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID, /*volume=*/0.7f);
  hideTimer_ = after(*this, kShownTime, [this] { Hide(); });
}

void PlayChatGroupCtr::Hide() {
  hideTimer_.kill();
  SetItemVisible(&node(), false);
}
