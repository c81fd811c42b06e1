/*
 * Leaves the registration of all dialog types to `addRewardDialogs`.
 */
#include "dialogs/DialogTypes.h"

#include "dialogs/rewards/RewardTypes.h"

void addDialogTypes() { addRewardDialogs(); }
