#pragma once

/// Registers the dialogs for rewards, bonuses and notices, with their sample data.
void addRewardDialogs();
