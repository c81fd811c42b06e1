#pragma once

/// Registers the components, the screen and the menu link of the prize wheel.
void AddWheel();
