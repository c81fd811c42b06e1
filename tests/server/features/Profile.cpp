#include "core/values/Var.h"
#include "server/house/House.h"
#include "server/house/Room.h"

/// What players choose to be seen as, and what others see.
void Profile(House& house) {
  house.Answer<CCGetPlayerDataRequeset, CCGetPlayerDataResponse>(
      30, 300, [&house](auto& own, auto& request, auto& answer) {
        answer.set_type(request.type());
        const auto room = Room::Of(own);
        if (room && room->OpponentCard(own).id() == request.user_id())
          *answer.mutable_player() = room->OpponentCard(own);
        else if (const auto known = house.Find(request.user_id()))
          *answer.mutable_player() = known->player;
        else
          answer.mutable_status()->set_status(Var::STATUS_ERROR);
      });

  house.on<MatchOver>([](MatchOver& over) {
    auto& statis = *over.account.player.mutable_statis_data();
    const bool nineBall = over.mode >= 100 && over.mode < 200;
    if (nineBall)
      over.won ? statis.set_win_9(statis.win_9() + 1) : statis.set_lose_9(statis.lose_9() + 1);
    else
      over.won ? statis.set_win_8(statis.win_8() + 1) : statis.set_lose_8(statis.lose_8() + 1);
    statis.set_total_wincoin(statis.total_wincoin() + over.prize);
  });

  house.Take<CCChangeUserNameRequest>(
      15, [](auto& own, auto& request) { own.player.set_name(request.user_name()); });
  house.Take<CCUpdatePlayerRequest>(
      13, [](auto& own, auto& request) { own.player.set_icon_id(request.index()); });
  house.Answer<CCComUpdateRequest, CCComUpdateResponse>(53, 353, [](auto& own, auto& request, auto& answer) {
    answer.set_type(request.type());
    answer.set_value(request.value());
    if (request.type() == Var::COM_REQUEST_TYPE_UPDATE_REGION)
      own.player.set_region(request.value());
    else
      own.player.set_icon_frame_id(request.value());
  });
  house.Take<CCUpdateSettingRequest>(
      92, [](auto& own, auto& request) { own.player.mutable_setting_data()->MergeFrom(request.data()); });
}
