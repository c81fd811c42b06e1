#pragma once

/// Adds the script commands for dialogs: `open NAME`, and `pairs [NAME...]`, which opens each dialog above
/// each other dialog.
void addDialogCommands();
