#include "social/SocialTypes.h"

#include "engine/scene/Scenes.h"
#include "social/friends/FriendMgr.h"

void addSocialTypes() { TYPES(types(), FriendMgr) }
