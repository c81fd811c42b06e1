#pragma once

/// Registers the dialogs of this folder: questions and tips for all features.
void addPrompts();
