/*
 * Fills a card with another player's avatar, name and level. A friend's data is first converted to
 * `PlayerInfo`, so both overloads of `Show` set the labels in one place.
 */
#include "player/friends/PlayerCard.h"

void PlayerCard::Show(const FriendData& player) {
  const FriendStatus& status = player.Status;
  Show(PlayerInfo{player.UserId, status.name, player.ThirdId, status.lv, status.iconId, status.iconFrameId});
}

void PlayerCard::Show(const PlayerInfo& player) {
  avatar->UpdateUi(player.id, player.thirdId, player.iconId, player.iconFrameId,
                   /*facebookLinked=*/!player.thirdId.empty());
  title->setText(player.name);
  // The stored level starts at 0, so 4 appears as "5".
  if (lv) lv->setText(std::to_string(player.lv + 1));
}

void PlayerCard::SetDimmed(bool isDimmed) {
  constexpr Color kDim{0.54f, 0.56f, 0.72f, 1};
  const Color tint = isDimmed ? kDim : Color{};
  avatar->avatarSprite->color = avatar->texAvatar->color = avatar->frameSprite->color =
      avatar->goldFrame->color = tint;
}
