/*
 * Plays the button click through the shared sound manager, so the sound setting applies.
 */
#pragma once
#include "core/sound/SoundManager.h"

struct AudioManager {
  static void PlaySound_Btn() { SoundManager::Instance().PlaySound2D(SoundManager::button_click_ID); }
};
