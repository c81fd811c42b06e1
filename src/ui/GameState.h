#pragma once

enum class PlayState { EMPTY = -1, READY = 0, PLAY = 1, PAUSE = 2 };
// ENDLESS and STORY are not used.
enum class SceneState { EMPTY = -1, MENU = 0, ENDLESS = 1, STORY = 2, PLAY = 3, ANIMATION = 4, LOADING = 5 };

/// Which scene is current, and whether a match is being played.
struct GameState {
  PlayState M_PlayState = PlayState::EMPTY;
  SceneState M_SceneState = SceneState::MENU;

  static GameState& Instance() {
    static GameState state;
    return state;
  }
  void Reset() { *this = {}; }
};
