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
const VideoData& Videos() { return GameData::Instance().playerData.videoData; }
}  // namespace

void VideoRewardContentItemCtr::UpdateUI(int index, bool online, bool available) {
  const bool isSeen = Videos().nth < 0 || index < Videos().nth, isNext = index == Videos().nth;
  SetItemVisible(taken, isSeen);
  SetItemVisible(collected, isSeen);
  SetItemVisible(next, isNext);
  SetItemVisible(later, !isSeen && !isNext);
  SetItemVisible(locked, !isSeen && !isNext);
  SetItemVisible(watch, isNext);
  node().setScale(isNext ? 1.135f : 1);
  if (isNext) watch->UpdateUI(online, available);

  nth->setText(fmt::format("Video {}", index + 1));
  nth->color = isNext ? Color{0.165f, 0.086f, 0, 1} : Color{1, 0.973f, 0.902f, isSeen ? 0.6f : 1};
  const auto& rewards = Videos().reward_items;
  const bool known = index >= 0 && size_t(index) < rewards.size();
  SetItemVisible(icon, known);
  SetItemVisible(amount, known);
  if (!known) return;
  const auto& reward = rewards[size_t(index)];
  PackRewardItem::SetPicture(icon, {reward.type, reward.id, reward.num, reward.num}, room);
  icon->setGrey(isSeen);
  icon->setAlpha(isSeen ? 0.5f : 1);
  amount->setText(StrUtil::Times(reward.num));
  amount->setAlpha(isSeen ? 0.5f : 1);
}

void MutilVideoDlgCtr::Init() {
  syncData_ = false;
  left_ = -1;
  Refresh();
}

void MutilVideoDlgCtr::Refresh() {
  isVideoAvailable_ = Platform::isVideoAvailable();
  const bool online = !GameData::Instance().netData.playOnOffline;
  // If there are more videos than frames, the strip moves on so that the next video stays visible.
  const int count = int(frames.size()), all = int(Videos().reward_items.size());
  const int first = Videos().nth < 0 ? all - count : Videos().nth - count + 2;
  for (int i = 0; i < count; ++i)
    frames[size_t(i)]->UpdateUI(i + std::clamp(first, 0, std::max(all - count, 0)), online,
                                isVideoAvailable_);
}

void MutilVideoDlgCtr::Update(float) {
  const int64_t ms = TimeUtil::TimeSpanFromNow_Server(Videos().next_refresh_time).ms;
  // The server's answer may contain a time that has already passed, so wait a second between two requests.
  if (const double now = clockNow().real; ms < 1 && !syncData_ && now - asked_ >= 1) {
    syncData_ = true;
    asked_ = now;
    NetMgr::Instance().GetVideoDataRequest();
  }
  const int64_t left = std::max<int64_t>(ms, 0) / 1000;
  if (std::exchange(left_, left) != left)
    resetTime->setText("Reset In: " + TimeUtil::GetTimeString_hms(left));
}

void MutilVideoDlgCtr::SysnDataFinish() {
  syncData_ = false;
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
  looked_ = 0;
  next_.kill();
  next_ = after(*this, 1, [this] { Look(); });
}

void VideoDlgCtr::Look() {
  constexpr int kTimes = 6;
  if (!IsOpen()) return;  // closed by the player or by a match
  if (Platform::isVideoAvailable()) {
    callBack_HideOver = [] { Platform::playVideo(); };
    return OnClose();
  }
  if (++looked_ < kTimes) {
    next_ = after(*this, 1, [this] { Look(); });
    return;
  }
  title->setText(Dsp::AD_GET_VIDEO_FAILED_TITLE);
  text->setText(Dsp::AD_GET_VIDEO_FAILED_DSP);
  SetItemVisible(waiting, false);
  SetItemVisible(none, true);
}
