#include "dialogs/bonus/VideoDlgs.h"

#include <fmt/format.h>

#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/PlayerData.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "engine/base/Loop.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"

namespace {
constexpr Color kDarkBrown{0.165f, 0.086f, 0, 1};  // readable on the golden frame of the next video

const VideoData& Videos() { return GameData::Instance().playerData.videoData; }
}  // namespace

void VideoRewardContentItemCtr::UpdateUI(int index, bool isOnline, bool isVideoAvailable) {
  // `nth` is below 0 when the player has watched all videos.
  const bool isSeen = Videos().nth < 0 || index < Videos().nth, isNext = index == Videos().nth;
  SetItemVisible(taken, isSeen);
  SetItemVisible(collected, isSeen);
  SetItemVisible(next, isNext);
  SetItemVisible(later, !isSeen && !isNext);
  SetItemVisible(locked, !isSeen && !isNext);
  SetItemVisible(watch, isNext);
  node().setScale(isNext ? 1.135f : 1);
  if (isNext) watch->UpdateUI(isOnline, isVideoAvailable);

  nth->setText(fmt::format("Video {}", index + 1));
  nth->color = isNext ? kDarkBrown : Color{1, 0.973f, 0.902f, isSeen ? 0.6f : 1};
  const auto& rewards = Videos().reward_items;
  const bool isRewardKnown = index >= 0 && size_t(index) < rewards.size();
  SetItemVisible(icon, isRewardKnown);
  SetItemVisible(amount, isRewardKnown);
  if (!isRewardKnown) return;
  const auto& reward = rewards[size_t(index)];
  PackRewardItem::SetImage(icon, {reward.type, reward.id, reward.num}, room);
  icon->setGrey(isSeen);
  icon->setAlpha(isSeen ? 0.5f : 1);
  amount->setText(StrUtil::FormatQuantity(reward.num));
  amount->setAlpha(isSeen ? 0.5f : 1);
}

void MutilVideoDlgCtr::Init() {
  isRequestingVideos_ = false;
  shownSeconds_ = -1;
  Refresh();
}

void MutilVideoDlgCtr::Refresh() {
  isVideoAvailable_ = Platform::isVideoAvailable();
  const bool isOnline = !GameData::Instance().netData.playOnOffline;
  // If there are more videos than frames, show the part of the strip that contains the next video. That
  // video is in the second-to-last frame, so that the player also sees the video after it.
  const int shown = int(frames.size()), videos = int(Videos().reward_items.size());
  const int maxFirst = std::max(videos - shown, 0), secondToLastFrame = shown - 2;
  const int first = Videos().nth < 0 ? maxFirst : std::clamp(Videos().nth - secondToLastFrame, 0, maxFirst);
  for (int i = 0; i < shown; ++i) frames[size_t(i)]->UpdateUI(first + i, isOnline, isVideoAvailable_);
}

void MutilVideoDlgCtr::Update(float) {
  const int64_t msLeft = TimeUtil::TimeSpanFromNow_Server(Videos().next_refresh_time).ms;
  // The server's answer may contain a time that has already passed, so wait a second between two requests.
  const double now = clockNow().real;
  if (msLeft < 1 && !isRequestingVideos_ && now - lastRequestTime_ >= 1) {
    isRequestingVideos_ = true;
    lastRequestTime_ = now;
    NetMgr::Instance().GetVideoDataRequest();
  }
  const int64_t secondsLeft = std::max<int64_t>(msLeft, 0) / 1000;
  if (std::exchange(shownSeconds_, secondsLeft) != secondsLeft)
    resetTime->setText("Reset In: " + TimeUtil::GetTimeString_hms(secondsLeft));
}

void MutilVideoDlgCtr::SysnDataFinish() {
  isRequestingVideos_ = false;
  if (M_IsVisible()) Refresh();
}

void MutilVideoDlgCtr::OnVideo() {
  callBack_HideOver = [available = isVideoAvailable_] { GameMgr::Instance().PlayVideo(available); };
  OnClose();
}

// ---- looking for a video

void VideoDlgCtr::Init() {
  title->setText(Dsp::AD_PERPARE_VIDEO_TITLE);
  text->setText(Dsp::AD_PERPARE_VIDEO_DSP);
  SetItemVisible(waiting, true);
  SetItemVisible(none, false);
  checks_ = 0;
  nextCheck_.kill();
  nextCheck_ = after(*this, 1, [this] { CheckForVideo(); });
}

void VideoDlgCtr::CheckForVideo() {
  constexpr int kMaxChecks = 6;
  if (!IsOpen()) return;  // the player or a match has closed the dialog
  if (Platform::isVideoAvailable()) {
    callBack_HideOver = [] { Platform::playVideo(); };
    return OnClose();
  }
  if (++checks_ < kMaxChecks) {
    nextCheck_ = after(*this, 1, [this] { CheckForVideo(); });
    return;
  }
  title->setText(Dsp::AD_GET_VIDEO_FAILED_TITLE);
  text->setText(Dsp::AD_GET_VIDEO_FAILED_DSP);
  SetItemVisible(waiting, false);
  SetItemVisible(none, true);
}
