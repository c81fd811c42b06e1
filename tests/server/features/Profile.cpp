#include "core/values/Var.h"
#include "server/features/Matches.h"
#include "server/house/House.h"

/// What players choose to be seen as, and what others see.
void Profile(House& house) {
  house.Answer<CCGetPlayerDataRequeset, CCGetPlayerDataResponse>(
      30, 300, [&house](auto& own, auto& request, auto& answer) {
        answer.set_type(request.type());
        const auto& opponent = own.template state<Seat>().match.pvp_state().oppo();
        if (opponent.id() == request.user_id())
          *answer.mutable_player() = opponent;
        else if (const auto known = house.Find(request.user_id()))
          *answer.mutable_player() = known->player;
        else
          answer.mutable_status()->set_status(Var::STATUS_ERROR);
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
