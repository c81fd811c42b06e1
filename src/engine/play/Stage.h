#pragma once
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

class Node;

/// Puts a layout on the screen by itself, with its sample data when wanted: a scene that has a camera as it
/// is, anything else on a panel in the middle. Null when there is no such layout.
Node* showLayout(std::string_view path, bool withSamples);

/// A stage for tests: load, step, press, read. Nothing is drawn; the clock is in the test's hand.
class Stage : public Alive {
 public:
  Stage();
  ~Stage() override;
  Node* load(std::string_view layoutText);  ///< on a panel in the middle of the screen
  Node* show(std::string_view path);        ///< one of the game's layouts, with its sample data
  void steps(int count = 1);
  void seconds(float seconds);
  /// Presses and releases in its middle; false when it is not shown or something covers it.
  bool tap(std::string_view path);
  bool drag(std::string_view path, Vec2 designUnits, float seconds);
  std::string text(std::string_view path);
  Node* find(std::string_view path);  ///< leading parts may be left out when the rest is unique
};
