#pragma once

/// What is given, bonuses and notices: their dialogs, with sample data.
void addRewardDialogs();
