#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "platform/DesktopHost.h"

/// The desktop as it is, or with `--stand-ins` what a phone has besides: videos.
std::unique_ptr<DesktopHost> makeHost(const std::vector<std::string>& arguments);

/// Takes the place of a video: a film leader that counts from 5 to 1. Who leaves it early gets nothing for
/// it.
class VideoCountdown : public Component {
 public:
  FIELDS(Component, number, sweep, cross)
  ACTIONS(Component, OnLeave)
  Ref<Label> number;
  Ref<Sprite> sweep;
  Ref<Node> cross;

  void Start() override;
  void OnLeave() { End(false); }

 private:
  void Count(int left);
  void End(bool seen);
  bool ended_ = false;
};
