#pragma once

/// Registers the `DlgQueue` and the dialogs for rewards, bonuses and notices.
void addDialogTypes();
