#pragma once

/// What scripts do with dialogs: `open NAME`, and `pairs [NAME...]`, which opens each above each other.
void addDialogCommands();
