#include "player/friends/PlayerCard.h"

void PlayerCard::Show(const FriendData& who) {
  const FriendStatus& status = who.Status;
  Show(PlayerInfo{who.UserId, status.name, who.ThirdId, status.lv, status.iconId, status.iconFrameId});
}

void PlayerCard::Show(const PlayerInfo& who) {
  avatar->UpdateUi(who.id, who.thirdId, who.iconId, who.iconFrameId, !who.thirdId.empty());
  title->setText(who.name);
  if (lv) lv->setText(std::to_string(who.lv + 1));
}

void PlayerCard::SetDimmed(bool isDimmed) {
  constexpr Color kDim{0.54f, 0.56f, 0.72f, 1};
  const Color tint = isDimmed ? kDim : Color{};
  avatar->avatarSprite->color = avatar->texAvatar->color = avatar->frameSprite->color =
      avatar->goldFrame->color = tint;
}
