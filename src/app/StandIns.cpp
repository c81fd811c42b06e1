#include "app/StandIns.h"

#include <algorithm>

#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "platform/Platform.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr double kNextFilm = 3;  // seconds until the next video ad is ready
double ready = 0;                // when the next video ad is ready: s, real time

class StandInHost : public DesktopHost {
 public:
  using DesktopHost::DesktopHost;
  std::optional<HostValue> Call(std::string_view method, std::span<const HostValue> arguments) override {
    constexpr int32_t kKnowsVideos = 9;
    if (method == "internalSdkVersion") return kKnowsVideos;
    if (method == "internalIsVideoAvailable") return clockNow().real >= ready;
    if (method != "internalPlayVideo" || !UIMgr2D::Exists()) return DesktopHost::Call(method, arguments);
    instantiate("scene/Film", &UIMgr2D::Instance().node());
    return HostValue();
  }
};
}  // namespace

std::unique_ptr<DesktopHost> makeHost(const std::vector<std::string>& arguments) {
  const bool standIns = std::find(arguments.begin(), arguments.end(), "--stand-ins") != arguments.end();
  return standIns ? std::make_unique<StandInHost>(arguments) : std::make_unique<DesktopHost>(arguments);
}

void VideoCountdown::Start() { Count(5); }

void VideoCountdown::Count(int left) {
  if (left == 0) return End(true);
  number->setText(std::to_string(left));
  sweep->fillAmount = 0;
  tween(*this, fill(*sweep), 1.0f, 1).ease(Ease::Linear).realTime().then([this, left] { Count(left - 1); });
}

/// Reports the same events as a phone: the video has ended, its window has closed, the game is visible again.
void VideoCountdown::End(bool seen) {
  if (std::exchange(ended_, true)) return;
  ready = clockNow().real + kNextFilm;
  if (seen) Platform::Callback("OnVideoPlayFinished");
  Platform::Callback("OnRewardedVideoFlowEnded");
  loop().post([] { touch().onResume(); });
  node().destroy();
}
