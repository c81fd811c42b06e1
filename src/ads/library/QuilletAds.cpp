/*
 * Starts the SDK in two steps, `initialize` and then `initImmersive`, and announces through
 * `onReady` that ads can be loaded. `OnCreate` must come before any use of `Sdk()`, which
 * dereferences `sdk_`.
 */
#include "ads/library/QuilletAds.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"

namespace {
constexpr std::string_view kTag = "QuilletAds";
}

QuilletAds* QuilletAds::Instance() { return scenes().first<QuilletAds>(); }

void QuilletAds::OnCreate(std::unique_ptr<AdsSdk> sdk) {
  if (sdk_) return;
  sdk_ = std::move(sdk);
  sdk_->initialize([self = Ref<QuilletAds>(this)] {
    // The SDK may call this on any thread. Continue on the main thread.
    loop().post([self] {
      if (!self) return;
      self->sdk_->initImmersive([self](bool supported) {
        if (!self) return;
        logLine(LogLevel::Info, kTag, supported ? "ready" : "this device can't show ads within the game");
        // Set before `onReady` is invoked, because the inventory's listener checks `IsReady()`
        // before it loads.
        self->isReady_ = supported;
        if (!supported) return;
        if (self->measureCamera_) self->sdk_->setCamera(*self->measureCamera_);
        self->onReady.Invoke();
      });
    });
  });
}

void QuilletAds::SetAdsEnabled(bool enabled) {
  // Listeners are only told of a change, not of a repeated value.
  if (std::exchange(isEnabled_, enabled) == enabled) return;
  logLine(LogLevel::Info, kTag, enabled ? "ads enabled" : "ads disabled");
  onAdsEnabledChanged.Invoke(enabled);
}

void QuilletAds::SetMeasureCamera(Camera& camera) {
  if (measureCamera_ == &camera) return;
  measureCamera_ = &camera;
  // An earlier camera is only stored, and passed on when the SDK is ready.
  if (isReady_) sdk_->setCamera(camera);
}
