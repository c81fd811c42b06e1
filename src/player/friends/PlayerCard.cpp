#include "player/friends/PlayerCard.h"

void PlayerCard::Show(const FriendData& who) {
  const FriendStatus& now = who.Status;
  Show(PlayerInfo{who.UserId, now.name, who.ThirdId, now.lv, now.iconId, now.iconFrameId});
}

void PlayerCard::Show(const PlayerInfo& who) {
  avatar->UpdateUi(who.id, who.thirdId, who.iconId, who.iconFrameId, !who.thirdId.empty());
  title->setText(who.name);
  if (lv) lv->setText(std::to_string(who.lv + 1));
}

void PlayerCard::Dim(bool away) {
  constexpr Color kDim{0.54f, 0.56f, 0.72f, 1};
  const Color tint = away ? kDim : Color{};
  avatar->avatarSprite->color = avatar->texAvatar->color = avatar->frameSprite->color =
      avatar->goldFrame->color = tint;
}
