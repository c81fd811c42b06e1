#pragma once
#include <array>

#include "dialogs/bonus/VideoBtn.h"
#include "ui/panel/DlgPanel.h"

/// A frame of the film: what the video brings, and whether it was seen. `rewards/VideoFrame`.
class VideoRewardContentItemCtr : public Component {
 public:
  FIELDS(Component, later, next, taken, nth, icon, amount, collected, locked, watch, room)
  Ref<Node> later, next, taken, collected, locked;
  Ref<Label> nth, amount;
  Ref<Sprite> icon;
  Ref<VideoBtn> watch;
  Vec2 room{88, 66};

  void UpdateUI(int index, bool online, bool available);
};

/// The day's videos as a film whose next frame is lit.
class MutilVideoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, frames, resetTime)
  ACTIONS(DlgPanel, OnVideo)
  std::array<Ref<VideoRewardContentItemCtr>, 4> frames;
  Ref<Label> resetTime;

  void Refresh() override;
  void Update(float dt) override;
  /// The server has sent the new film.
  void SysnDataFinish();
  void OnVideo();

 protected:
  void Init() override;

 private:
  bool syncData_ = false;  ///< asked for the next day's film
  double asked_ = -1;      ///< when, in seconds
  bool isVideoAvailable_ = false;
  int64_t left_ = -1;  ///< seconds, as shown
};

/// Looks for a video for some seconds; plays it, or says that there is none.
class VideoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, text, waiting, none)
  Ref<Label> title, text;
  Ref<Node> waiting, none;

 protected:
  void Init() override;

 private:
  void Look();
  int looked_ = 0;
  Tween next_;
};
