#pragma once
#include <array>

#include "dialogs/bonus/VideoBtn.h"
#include "ui/panel/DlgPanel.h"

/// A video ad on the film strip: its reward, and whether the player has watched it. Its layout is
/// `rewards/VideoFrame`.
class VideoRewardContentItemCtr : public Component {
 public:
  FIELDS(Component, later, next, taken, nth, icon, amount, collected, locked, watch, room)
  Ref<Node> later, next, taken;  ///< backgrounds: a later video, the next video, a watched video
  Ref<Node> collected, locked;   ///< signs on a watched video and on a later video
  Ref<Label> nth, amount;
  Ref<Sprite> icon;
  Ref<VideoBtn> watch;
  Vec2 room{88, 66};  ///< largest size of the icon

  void UpdateUI(int index, bool isOnline, bool isVideoAvailable);
};

/// The video ads of the day, side by side on a film strip. The next video is highlighted.
class MutilVideoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, frames, resetTime)
  ACTIONS(DlgPanel, OnVideo)
  std::array<Ref<VideoRewardContentItemCtr>, 4> frames;
  Ref<Label> resetTime;

  void Refresh() override;
  void Update(float dt) override;
  /// Called when the server has sent the new videos.
  void SysnDataFinish();
  void OnVideo();

 protected:
  void Init() override;

 private:
  bool isRequestingVideos_ = false;  ///< the server hasn't sent the requested videos of the next day yet
  double lastRequestTime_ = -1;      ///< when the videos of the next day were requested last: s, real time
  bool isVideoAvailable_ = false;
  int64_t shownSeconds_ = -1;  ///< remaining seconds on the label
};

/// Looks for a video ad for some seconds, then plays it or tells the player that there is none.
class VideoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, text, waiting, none)
  Ref<Label> title, text;
  Ref<Node> waiting, none;  ///< visible during the search; visible when no video was found

 protected:
  void Init() override;

 private:
  void CheckForVideo();
  int checks_ = 0;  ///< number of checks so far
  Tween nextCheck_;
};
