/*
 * Runs the chat window and the two speech bubbles. A clicked item calls Pick, which shows the
 * phrase in the player's bubble, sends it to an online opponent or lets the computer answer it,
 * and closes the window. Messages from the network come in through the handler that Create
 * registers. The items are created when the window first opens and are kept after that.
 */
#include "match/chat/ChatGroupCtr.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "data/tables/play/ChatData.h"
#include "engine/base/Random.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "match/PlaySceneCtr.h"
#include "match/chat/AiChatGenerator.h"
#include "match/hud/PlayPanelCtr.h"
#include "net/NetMgr.h"
#include "proto/match.h"

void ChatGroupCtr::Create() {
  talkBtn->onClick.connect(*this, [this] { Show(); });
  for (const Ref<Toggle>& tab : {wordsTab, emojiTab})
    tab->onChange.connect(*this, [this](bool) { ShowTab(); });
  NetMgr::Instance().messages.On<CCChatResponse>(
      *this,
      [this](auto& message) {
        const auto& data = GameData::Instance();
        // The setting is read for each message, so a change counts from the next one.
        if (data.poolData.isNetVs && !data.settingData.DisableChat) oppo->Show(message.id());
      },
      NetScene::Play);
}

void ChatGroupCtr::_Reset() {
  // Without this, an answer still waiting from the last match would open the bubble again after
  // the reset.
  answerDelay_.kill();
  self->Hide();
  oppo->Hide();
  if (const auto scene = PlaySceneCtr::Instance()) scene->RemovePanel(this);
  IOnBackHide();  // closes the window
}

// ---- the window

void ChatGroupCtr::Fill() {
  // The flag is set before the loop, so opening the window again adds no second set of items.
  if (std::exchange(isFilled_, true)) return;
  for (const ChatData& phrase : ChatData::Datas()) {
    const bool emoji = phrase.m_PackId == ChatData::EMOJIS;
    Node* itemNode = instantiate(emoji ? "Brenn/Chat/EmojiChatItem" : "Brenn/Chat/WordsChatItem",
                                 &(emoji ? emojisGrid : wordsGrid)->node());
    ChatItem* item = itemNode ? itemNode->get<ChatItem>() : nullptr;
    if (!item) return;
    itemNode->setName((emoji ? "face" : "word") + std::to_string(phrase.m_Id));
    item->id = phrase.m_Id;
    item->packId = phrase.m_PackId;
    item->chatGroupCtr = this;
    if (emoji)
      item->emojiSprite->setSprite("icons:" + phrase.m_Talking);
    else
      item->textSprite->setText(phrase.m_Talking);
  }
}

void ChatGroupCtr::Show() {
  Fill();
  SetItemVisible(picker.get(), true);
  wordsGrid->layOut();
  emojisGrid->layOut();
  ShowTab();
  SetVisible(true);
  PlaySceneCtr::Instance()->AddPanel(this);
  PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_CHAT);
}

void ChatGroupCtr::ShowTab() {
  SetItemVisible(words.get(), wordsTab->on);
  // Only wordsTab decides, so one page is visible and the other hidden, whichever tab has changed.
  SetItemVisible(emojis.get(), !wordsTab->on);
  if (auto* list = words->below<ScrollView>()) list->reset();
}

void ChatGroupCtr::OnClose() { PlaySceneCtr::Instance()->ClosePanel(*this); }

bool ChatGroupCtr::IOnBackHide() {
  SetItemVisible(picker.get(), false);
  SetVisible(false);
  return true;
}

// ---- messages

void ChatGroupCtr::Pick(const ChatItem& item) {
  const auto& match = GameData::Instance().poolData;
  self->Show(item.id);
  // If both flags are set, the computer plays in an online match: nothing is sent, and the answer
  // is made here. If neither is set, the phrase only appears in the player's own bubble.
  if (match.isNetVs && !match.isOpponentAI) NetMgr::Instance().ChatRequest(item.id, item.packId);
  if (match.isOpponentAI) AIResponse(item.id);
  OnClose();
}

void ChatGroupCtr::AIResponse(int id) {
  const int answer = AiChatGenerator::GetAnswerId(id);
  const ChatData* phrase = answer < 0 ? nullptr : ChatData::GetChatDataById(answer);
  constexpr int kComputerPack = 0;  // the phrases that the computer may say
  if (!phrase || phrase->m_PackId != kComputerPack) return;
  // A person wouldn't answer at once.
  answerDelay_ = after(*this, /*seconds=*/randomNumbers().range(1.0f, 2.2f), [this, answer] {
    // Checked when the delay ends, because the player may have turned chat off in the meantime.
    if (!GameData::Instance().settingData.DisableChat) oppo->Show(answer);
  });
}
