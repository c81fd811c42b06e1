/*
 * Fills the function slots of the sound, button and platform code with lambdas that read the
 * player's data. They run whenever those classes call them, long after `installHooks` has
 * returned.
 */
#include "app/Hooks.h"

#include "core/log/DebuggerUtil.h"
#include "core/sound/MenuSceneMusicManager.h"
#include "core/sound/SoundManager.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/downloads/VersionMgr.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "engine/ui/Controls.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"

namespace {
/// Returns a function that reads this setting of the player.
std::function<bool()> settingReader(bool SettingData::*field) {
  // Captures which setting to read, not its value. The lookup happens at each call, so a changed
  // setting counts without installing the hooks again.
  return [field] { return GameData::Instance().settingData.*field; };
}
}  // namespace

void installHooks(const Alive& game) {
  Debuger::CaptureEngineLog();
  DebuggerUtil::DEBUG_LEVEL = DebuggerUtil::DEBUG;
  SoundManager::IsSoundOn = settingReader(&SettingData::soundOn);
  Button::playSound = [](std::string_view sound) { SoundManager::Instance().PlaySound2D(sound); };
  MenuSceneMusicManager::IsMusicOn = settingReader(&SettingData::musicOn);
  Platform::IsVibratingOn = settingReader(&SettingData::vibratingOn);
  Platform::IsNotificationOn = settingReader(&SettingData::notificationOn);
  Platform::CanWatchVideo = [] {
    return VersionMgr::IsVersionValid() && GameData::Instance().playerData.CanWatchVideo();
  };
  // An address that arrives before the login is ignored here, and this listener doesn't keep it
  // for later.
  Platform::onIp.AddListener(game, [](const std::string&) {
    if (GameData::Instance().netData.LoginSuccess()) NetMgr::Instance().UpdateIpRequest();
  });
}
