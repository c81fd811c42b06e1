#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "platform/DesktopHost.h"

/// Returns the host for a desktop. With `--stand-ins`, it also simulates the video ads of a phone.
std::unique_ptr<DesktopHost> makeHost(const std::vector<std::string>& arguments);

/// A simulated video ad: it counts from 5 to 1. A player who leaves it early gets no reward.
class VideoCountdown : public Component {
 public:
  FIELDS(Component, number, sweep, cross)
  ACTIONS(Component, OnLeave)
  Ref<Label> number;  ///< seconds left
  Ref<Sprite> sweep;  ///< is filled once in each second
  Ref<Node> cross;    ///< the button that leaves the video ad

  void Start() override;
  void OnLeave() { End(/*isComplete=*/false); }

 private:
  void Count(int seconds);
  void End(bool isComplete);
  bool hasEnded_ = false;
};
