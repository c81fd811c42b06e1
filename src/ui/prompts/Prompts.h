#pragma once

/// Registers this folder's dialogs: questions and tips that any feature may ask and tell.
void addPrompts();
