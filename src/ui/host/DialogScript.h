#pragma once

/// Adds the script commands for dialogs. `open NAME` opens a dialog. `pairs [NAME...]` opens each dialog
/// above each other dialog, and presses the buttons that close them. The dialogs NAME are hidden without a
/// press.
void addDialogCommands();
