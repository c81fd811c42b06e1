#pragma once
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

class Node;

/// Shows a single layout, with its sample data if `withSamples`. A layout without a camera is placed on a
/// panel in the middle of the screen. Returns null when the layout doesn't exist.
Node* showLayout(std::string_view path, bool withSamples);

/// Lets tests show layouts, press buttons and read texts. Nothing is drawn, and time passes only inside
/// `steps`, `seconds`, `tap` and `drag`.
class Stage : public Alive {
 public:
  Stage();
  ~Stage() override;
  Node* load(std::string_view layoutText);  ///< on a panel in the middle of the screen
  Node* show(std::string_view path);        ///< a layout of the game, with its sample data
  void steps(int count = 1);
  void seconds(float seconds);
  /// Taps the middle of a node. Returns false when the node isn't shown or something covers it.
  bool tap(std::string_view path);
  bool drag(std::string_view path, Vec2 distance, float seconds);  ///< `distance` in design units
  std::string text(std::string_view path);
  Node* find(std::string_view path);  ///< see `findShown`
};
