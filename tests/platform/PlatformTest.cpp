/*
 * Checks the bridge between the game and the device it runs on. The game calls static functions of
 * `Platform`, which pass a method's name and its arguments to a `Host`. If the host returns no
 * value, or if there is none, a default is used. In the other direction, the host reports events
 * through `Platform::Callback`, and they reach the listeners in the next step of the loop.
 * `Platform` and `Var` keep static state, so the fixture sets it before a test and removes the
 * host afterwards.
 */
#include <gtest/gtest.h>

#include <thread>

#include "core/values/Var.h"
#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "platform/DesktopHost.h"
#include "platform/Platform.h"

namespace {
/// Returns a value as text: nothing, "a text", true, 5, or 5l for a 64-bit number, as the host gets it.
std::string text(const HostValue& value) {
  return std::visit(
      [](const auto& v) -> std::string {
        using T = std::decay_t<decltype(v)>;
        // Booleans need their own branch before the numbers, because `std::to_string` would accept
        // them and give 1 or 0. The size of 8 bytes tells the 64-bit numbers from the others.
        if constexpr (std::is_same_v<T, std::monostate>)
          return "nothing";
        else if constexpr (std::is_same_v<T, std::string>)
          return "\"" + v + "\"";
        else if constexpr (std::is_same_v<T, bool>)
          return v ? "true" : "false";
        else
          return std::to_string(v) + (sizeof(v) == 8 ? "l" : "");
      },
      value);
}

/// A host that knows one method, and stores all calls as text.
struct ScriptedHost : Host {
  std::string method;
  HostValue answer;
  // Belongs to the test, not to the host: the host is moved into `Platform`, and the test must
  // still be able to read the calls.
  std::string* calls;
  // Unknown methods are recorded, too, so tests can also prove that a call was not made.
  std::optional<HostValue> Call(std::string_view called, std::span<const HostValue> arguments) override {
    *calls += std::string(called) + "(";
    // A comma follows every argument, also the last, so one argument reads as `("hi",)`.
    for (const HostValue& argument : arguments) *calls += text(argument) + ",";
    *calls += ")";
    // "Unknown method" and "no result" differ: `nullopt` says that the host doesn't know the
    // method, while a known method without a result returns an optional that holds an empty
    // `HostValue`.
    return called == method ? std::optional(answer) : std::nullopt;
  }
};

struct PlatformTest : testing::Test {
  PlatformTest() {
    // Removes what earlier tests have left in the loop, so that it can't run during this test.
    loop().reset();
    // Everything is permitted at first. A test switches off just the permission that it is about.
    Platform::IsVibratingOn = Platform::IsNotificationOn = Platform::CanWatchVideo = [] { return true; };
    Var::last_resumeState = Var::RESUME_STATE_OTHER;
  }
  // Replaces the scripted host while `calls` still exists. Members are destroyed after this body,
  // so the host never writes to a dead string.
  ~PlatformTest() override { Platform::Init(); }
  /// Starts the platform with a host that knows only this method.
  void SetHostAnswer(std::string method, HostValue answer) {
    auto host = std::make_unique<ScriptedHost>();
    host->method = method;
    host->answer = answer;
    // Must be set before `Init`, which already calls the host and would otherwise write through an
    // unset pointer.
    host->calls = &calls;
    Platform::Init(std::move(host));
    // Drops the calls that `Init` has made, so that the tests see only their own.
    calls.clear();
  }
  std::string calls;
  struct : Alive {
  } owner;
};

TEST_F(PlatformTest, EachMethodCallsTheHostOrUsesItsDefault) {
  struct Case {
    const char* method;
    std::function<std::string()> run;
    HostValue answer;
    const char *expected, *expectedDefault;
    const char* arguments = "()";  // "": not checked, because `Init` has already called the method
  };
  // The conversion to `HostValue` keeps the type visible in the text: a quoted "99" and the number
  // 99 don't look alike.
  const auto toText = [](auto value) { return text(HostValue(value)); };
  // For methods without a result: makes a function that calls the method and returns "done".
  const auto command = [](auto run) {
    // `run` is captured by copy, because the returned function is called after `command` has
    // ended.
    return [run] {
      run();
      return std::string("done");
    };
  };
  // An empty version from the host counts as no answer and gives the default. A vibration of 0.35
  // s must arrive as 350 in a 64-bit number, since the host gets milliseconds. The version of
  // Android and the test mode of the ads are variables that `Init` fills, so their calls are over
  // before `run` begins.
  const Case cases[] = {
      {"internalGetServerAddr", [&] { return toText(Platform::GetServerAddr()); }, "a.example",
       "\"a.example\"", "\"\""},
      {"internalGetServerPort", [&] { return toText(Platform::GetServerPort()); }, 99, "99", "5678"},
      {"internalGetVersionName", [&] { return toText(Platform::GetClientVersion()); }, "3.0", "\"3.0\"",
       "\"2.2.5.0\""},
      {"internalGetVersionName", [&] { return toText(Platform::GetClientVersion()); }, "", "\"2.2.5.0\"",
       "\"2.2.5.0\""},
      {"internalGetScaledLeftSafeInset", [&] { return toText(Platform::GetScaledLeftSafeInset()); }, 20, "20",
       "0"},
      {"internalSdkVersion", [&] { return toText(Platform::AndroidSDKVersion); }, 21, "21", "7", ""},
      {"internalAdTestMode", [&] { return toText(Platform::AdTestMode); }, false, "false", "true", ""},
      {"internalGetIp", command([] { Platform::GetIP(); }), {}, "done", "done"},
      {"internalSetNotification", command([] { Platform::SetNotification(); }), {}, "done", "done"},
      {"internalCancelNotification", command([] { Platform::cancleAllNotification(); }), {}, "done", "done"},
      {"showToastShort", command([] { Platform::ToastShort("hi"); }), {}, "done", "done", "(\"hi\",)"},
      {"Vibrate", command([] { Platform::Vibrate(0.35f); }), {}, "done", "done", "(350l,)"},
      {"internalFacebookShare",
       command([] { Platform::FacebookShare(1, "t", "d", "e"); }),
       {},
       "done",
       "done",
       "(1,\"t\",\"d\",\"e\",)"},
      {"internalTwitterShare", command([] { Platform::TwitterShare(); }), {}, "done", "done"},
      {"internalFacebookUnlink", command([] { Platform::FacebookUnlink(); }), {}, "done", "done"},
      {"internalGetFacebookFriends", command([] { Platform::GetFacebookFriends(); }), {}, "done", "done"},
      {"internalPlayVideo", command([] { Platform::playVideo(); }), {}, "done", "done"},
      {"internalHideFakeLoading", command([] { Platform::HideFakeLoading(); }), {}, "done", "done"},
      {"internalHasPage", [&] { return toText(Platform::HasPage(Platform::Page::Share)); }, false, "false",
       "true", "(\"internalTwitterShare\",)"},
      {"internalMoreGames", command([] { Platform::ShowMoreGames(); }), {}, "done", "done"},
      {"internalRating", command([] { Platform::Rating(); }), {}, "done", "done"},
      {"internalUpdateVersion", command([] { Platform::UpdateVersion(); }), {}, "done", "done"},
      {"internalPushGame", command([] { Platform::PushGame("p"); }), {}, "done", "done", "(\"p\",)"},
  };
  for (const Case& test : cases) {
    SetHostAnswer(test.method, test.answer);
    EXPECT_EQ(test.run(), test.expected) << test.method;
    // Tests the first character: an empty text starts with the terminating zero, and the check is
    // skipped.
    if (*test.arguments) {
      EXPECT_EQ(calls, test.method + std::string(test.arguments));
    }
    // The same function runs again without a host. Values that `Init` stores must return to their
    // defaults here and not keep the previous host's answer.
    Platform::Init();
    EXPECT_EQ(test.run(), test.expectedDefault) << test.method << " without a host";
  }
}

TEST_F(PlatformTest, NoVideoAdsOnOldDevicesOrWhenThePlayerHasWatchedAll) {
  SetHostAnswer("internalIsVideoAvailable", true);
  // This host doesn't know the version of Android, so the game assumes the oldest version.
  EXPECT_FALSE(Platform::isVideoAvailable());
  // Set after `SetHostAnswer`, whose `Init` would overwrite it. The minimum version itself must be
  // enough.
  Platform::AndroidSDKVersion = Platform::VIDEO_MIN_ANDROID_SDK_VERSION;
  EXPECT_TRUE(Platform::isVideoAvailable());
  // The host still has a video and the version still fits, so only this permission can change the
  // result.
  Platform::CanWatchVideo = [] { return false; };
  EXPECT_FALSE(Platform::isVideoAvailable());
}

TEST_F(PlatformTest, TheSettingsDisableVibrationAndReminders) {
  SetHostAnswer(/*method=*/"", {});  // only stores the calls
  Platform::IsVibratingOn = Platform::IsNotificationOn = [] { return false; };
  Platform::Vibrate(1);
  Platform::SetNotification();
  Platform::cancleAllNotification();
  // Cancelling must reach the host even if reminders are off, or those that are already planned
  // would still appear.
  EXPECT_EQ(calls, "internalCancelNotification()");
}

TEST_F(PlatformTest, CallbacksFromAnyThreadRunInTheNextStep) {
  std::string events;
  Platform::onBack.AddListener(owner, [&] { events += "back;"; });
  Platform::onFacebook.AddListener(
      owner, [&](const std::string& name, const std::string& json) { events += name + json; });
  // Cleared first, so that the flag at the end can only come from the callback.
  Var::HAS_VIDEO_BONUS = false;
  std::thread([] {
    Platform::Callback("OnBack");
    Platform::Callback("OnVideoPlayFinished");
    Platform::Callback("Callback_FacebookAuth", "{}");
  }).join();
  // The thread has been joined, so all three callbacks have been made. That nothing has happened
  // yet shows that they wait for the loop and don't run in the foreign thread.
  EXPECT_EQ(events, "");
  loop().step();
  // The order of the callbacks is kept. The finished video has no listener here and shows up in
  // the flag below instead.
  EXPECT_EQ(events, "back;Callback_FacebookAuth{}");
  // Reads the flag and clears it in one go, so that no later test finds a bonus.
  EXPECT_TRUE(std::exchange(Var::HAS_VIDEO_BONUS, false));
}

TEST_F(PlatformTest, TheIpAddressIsReportedUntilTheServerKnowsIt) {
  SetHostAnswer("internalGetIp", {});
  std::string addresses;
  Platform::onIp.AddListener(owner, [&](const std::string& ip) { addresses += ip + ";"; });
  // The empty and the invalid address must be dropped, so that just the third one reaches the
  // listener.
  for (const char* ip : {"", Var::INVALID_IP, "10.0.0.7"}) Platform::Callback("HandleGetIp", ip);
  loop().step();
  EXPECT_EQ(addresses, "10.0.0.7;");
  // The known address is reported at once, without a step of the loop.
  Platform::GetIP();
  EXPECT_EQ(addresses, "10.0.0.7;10.0.0.7;");
  EXPECT_EQ(calls, "") << "a known address must not be requested again";
  Platform::HandledIP = true;  // the server has confirmed the address
  Platform::GetIP();
  EXPECT_EQ(addresses, "10.0.0.7;10.0.0.7;");
}

TEST_F(PlatformTest, NoAdOpensAfterAVideoAdOrFacebook) {
  const auto isBlocked = [] { return Platform::IsResumeInterstitialBlocked(); };
  SetHostAnswer("internalPlayVideo", {});
  EXPECT_FALSE(isBlocked());
  Platform::playVideo();
  EXPECT_EQ(Var::last_resumeState, Var::RESUME_STATE_WATCH_VIDEO);
  EXPECT_TRUE(isBlocked());
  // The end of the video starts the pause, so ads stay blocked from the video to the pause without
  // a gap.
  Platform::Callback("OnRewardedVideoFlowEnded");
  loop().step();
  EXPECT_TRUE(isBlocked());
  // 2.9 s is just inside the pause of 3 s, and another 0.2 s makes 3.1 s, just beyond it.
  loop().step(2.9f);
  EXPECT_TRUE(isBlocked()) << "the pause without ads lasts 3 s";
  loop().step(0.2f);
  EXPECT_FALSE(isBlocked());

  SetHostAnswer("internalFacebookLink", {});
  Platform::FacebookLink(/*isLogin=*/true, {});
  EXPECT_TRUE(isBlocked());
  // A cancelled login must also end the wait for Facebook. Otherwise the pause would never begin
  // and ads would stay blocked.
  Platform::Callback("Callback_FacebookLoginCancel");
  loop().step();
  EXPECT_TRUE(isBlocked()) << "the pause without ads begins when Facebook closes";
  // Removes the host and with it the pause that is still running, so the last check sees only the
  // effect of the new call.
  Platform::Init();
  std::string user = "not yet";
  // The callback must run with an empty id and token. If it were never called, `user` would still
  // be "not yet" and the caller would wait forever.
  Platform::FacebookLink(/*isLogin=*/true, [&](std::string id, std::string token) { user = id + token; });
  EXPECT_EQ(user, "") << "without a host, the call must end at once";
  EXPECT_FALSE(isBlocked());
}

TEST_F(PlatformTest, TheDesktopAnswersFromItsSettingsAndArguments) {
  std::string toasts;
  Platform::onToast.AddListener(owner, [&](const std::string& text) { toasts += text + "|"; });
  bool isBackPressed = false;
  Platform::onBack.AddListener(owner, [&] { isBackPressed = true; });
  Platform::Init(
      std::make_unique<DesktopHost>(std::vector<std::string>{"--server", "play.example.org:5679"}));
  EXPECT_EQ(Platform::GetServerAddr(), "play.example.org");
  EXPECT_EQ(Platform::GetServerPort(), 5679);
  EXPECT_FALSE(Platform::CanFacebook());
  Platform::ToastShort("No promotion available.");
  Platform::Rating();
  // The desktop has no page for ratings, so the second toast comes from `Rating` and not from the
  // test.
  EXPECT_EQ(toasts, "No promotion available.|Not available on this device.|");
  Platform::GetIP();
  touch().key("back");
  loop().step();
  touch().step();  // the host gets the key; `loop().reset()` may have removed the hook that calls this
  loop().step();   // the game gets the host's callback
  EXPECT_TRUE(isBackPressed);
  // The address was requested before the steps above, which give the host's answer time to arrive.
  EXPECT_TRUE(Var::IsIPValid(Platform::IP));

  // No port, no name, an empty port, a port that isn't a number, and one above 65535. One bad half
  // discards both: "host:x" must not leave "host" with the default port.
  for (const char* address : {"host", ":80", "host:", "host:x", "host:70000"}) {
    Platform::Init(std::make_unique<DesktopHost>(std::vector<std::string>{"--server", address}));
    EXPECT_EQ(Platform::GetServerAddr(), "") << address;
    EXPECT_EQ(Platform::GetServerPort(), 5678) << address;
  }
}
}  // namespace
