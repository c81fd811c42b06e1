#pragma once

/// Registers the components and dialogs of the prize wheel, and lets a `MenuLink` open it.
void AddWheel();
