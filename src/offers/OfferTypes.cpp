#include "offers/OfferTypes.h"

#include "engine/scene/Scenes.h"
#include "offers/vip/VipBadge.h"
#include "offers/vip/VipRewardNumCtr.h"

void addOfferTypes() { TYPES(types(), VipBadge, VipRewardNumCtr) }
