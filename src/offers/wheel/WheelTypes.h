#pragma once

/// The prize wheel: its classes, its screen and its door.
void AddWheel();
