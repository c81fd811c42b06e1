#include "app/StandIns.h"

#include <algorithm>

#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "platform/Platform.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr double kVideoPause = 3;  // s between two video ads
double nextVideoTime = 0;          // when the next video ad is ready: s, real time

/// A host that simulates the video ads of a phone.
class StandInHost : public DesktopHost {
 public:
  using DesktopHost::DesktopHost;
  std::optional<HostValue> Call(std::string_view method, std::span<const HostValue> arguments) override {
    constexpr int32_t kSdkWithVideos = 9;
    if (method == "internalSdkVersion") return kSdkWithVideos;
    if (method == "internalIsVideoAvailable") return clockNow().real >= nextVideoTime;
    if (method != "internalPlayVideo" || !UIMgr2D::Exists()) return DesktopHost::Call(method, arguments);
    // The `VideoCountdown` in this layout takes the place of the video.
    instantiate("scene/Film", &UIMgr2D::Instance().node());
    return HostValue();
  }
};
}  // namespace

std::unique_ptr<DesktopHost> makeHost(const std::vector<std::string>& arguments) {
  const bool hasStandIns = std::find(arguments.begin(), arguments.end(), "--stand-ins") != arguments.end();
  return hasStandIns ? std::make_unique<StandInHost>(arguments) : std::make_unique<DesktopHost>(arguments);
}

void VideoCountdown::Start() {
  constexpr int kVideoSeconds = 5;
  Count(kVideoSeconds);
}

void VideoCountdown::Count(int seconds) {
  if (seconds == 0) return End(/*isComplete=*/true);
  number->setText(std::to_string(seconds));
  sweep->fillAmount = 0;
  tween(*this, fill(*sweep), 1.0f, 1).ease(Ease::Linear).realTime().then([this, seconds] {
    Count(seconds - 1);
  });
}

/// Reports the same events as a phone: the video has ended, its window has closed, the game is visible again.
void VideoCountdown::End(bool isComplete) {
  if (std::exchange(hasEnded_, true)) return;
  nextVideoTime = clockNow().real + kVideoPause;
  if (isComplete) Platform::Callback("OnVideoPlayFinished");
  Platform::Callback("OnRewardedVideoFlowEnded");
  loop().post([] { touch().onResume(); });
  node().destroy();
}
