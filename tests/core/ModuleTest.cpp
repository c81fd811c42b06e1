/*
 * Checks how the module manager creates modules and passes messages to them, and in which order a
 * `Notice` calls its listeners. Modules and listeners append what they are called for to
 * `callLog`, and `takeLog` returns and empties it, so each expected string covers what happened
 * since the last look. The manager and the global events are shared by all tests, so the fixture
 * resets them before each one.
 */
#include <gtest/gtest.h>

#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "engine/base/Loop.h"

namespace {
std::string callLog;  // what the modules and listeners below were called for

class BoxModule : public BusinessModule {
 public:
  // Makes these methods callable by their names. `Show` is not in the list, but messages with that
  // name reach it all the same; an unknown name ends in `OnModuleMessage`.
  BoxModule() { MESSAGE_HANDLERS(Open, Count, Look, Ask, Say) }
  void Create(const Args& args) override {
    callLog += "create " + (args.empty() ? "" : args[0].As<std::string>()) + "; ";
    // The module is the owner of the listener, which must no longer be called after the module's
    // release.
    GlobalEvent::onLoginSuccess.AddListener(*this, &BoxModule::OnLogin);
  }
  void Release() override { callLog += "release; "; }
  void Show(const Arg& arg) override { callLog += "show " + std::to_string(arg.As<int>()) + "; "; }

 private:
  void OnLogin() { callLog += "login; "; }
  void Open(int id, std::string_view name, float share) {
    callLog += "open " + std::to_string(id) + std::string(name) + (share == 0.5f ? " half; " : "?; ");
  }
  void Count(const std::vector<int>& numbers) { callLog += "count " + std::to_string(numbers.size()) + "; "; }
  // Gets null when the object was destroyed while the message was waiting.
  void Look(Alive* at) { callLog += at ? "look; " : "look at nothing; "; }
  void Ask(const std::function<int(int, const std::string&)>& answer) {
    callLog += "answer " + std::to_string(answer(2, "two")) + "; ";
  }
  void Say() { callLog += "say; "; }
  void OnModuleMessage(std::string_view msg, const Args&) override {
    callLog += "? " + std::string(msg) + "; ";
  }
};
class LidModule : public BusinessModule {
  void Release() override { callLog += "release lid; "; }
};

struct ModuleTest : testing::Test {
  ModuleTest() {
    loop().reset();
    manager.AddType<BoxModule>();
    manager.AddType<LidModule>();
    manager.ReleaseAll();
    GlobalEvent::Release();
    // Comes last, because releasing the modules of the previous test writes to the log as well.
    callLog.clear();
  }
  std::string takeLog() { return std::exchange(callLog, ""); }
  ModuleManager& manager = ModuleManager::Instance();
  struct : Alive {
  } owner;
};

TEST_F(ModuleTest, MessagesAndListenersWaitForTheirModule) {
  auto destroyed = std::make_unique<BoxModule>();
  // No module exists yet, so this and the next messages wait. 0.5 is a double here and must arrive
  // as the float that `Open` takes.
  manager.SendMessage("BoxModule", "Open", 7, "gold", 0.5);
  manager.SendMessage("BoxModule", "Look", destroyed.get());
  manager.SendMessage("BoxModule", "Nonsense");
  manager.Event("BoxModule", "opened").AddListener(owner, [](const Arg& arg) {
    callLog += arg.As<std::string>();
  });
  // Destroyed between sending and delivery, so the waiting message must not hand out a dangling
  // pointer.
  destroyed.reset();
  EXPECT_EQ(takeLog(), "");
  ASSERT_TRUE(manager.CreateModule("BoxModule", {"now"}));
  // `Create` runs before the waiting messages, which then follow in the order in which they were
  // sent.
  EXPECT_EQ(takeLog(), "create now; open 7gold half; look at nothing; ? Nonsense; ");
  manager.GetModule<BoxModule>()->Event("opened").Invoke("wide");
  EXPECT_EQ(takeLog(), "wide");
}

TEST_F(ModuleTest, AMessageWithWrongArgumentsIsDropped) {
  manager.CreateModule("BoxModule");
  takeLog();
  manager.SendMessage("BoxModule", "Show", 3);
  manager.SendMessage("BoxModule", "Show");  // a missing argument is valid here, and counts as 0
  manager.SendMessage("BoxModule", "Count", std::vector{1, 2});
  EXPECT_EQ(takeLog(), "show 3; show 0; count 2; ");
  // The count covers the whole process, so only the difference matters: one error for the text in
  // place of a number, one for the argument that `Say` doesn't take.
  const int errors = loggedErrorCount();
  manager.SendMessage("BoxModule", "Open", "seven", "gold", 0.5f);
  manager.SendMessage("BoxModule", "Say", 1);
  EXPECT_EQ(takeLog(), "");
  EXPECT_EQ(loggedErrorCount(), errors + 2);
}

TEST_F(ModuleTest, MessagesCanCarryObjectsAndFunctions) {
  manager.CreateModule("BoxModule");
  takeLog();
  LidModule lid;
  manager.SendMessage("BoxModule", "Look", &lid);
  manager.SendMessage("BoxModule", "Look", Ref<LidModule>(&lid));
  // The parameter and result types differ from those of the function that `Ask` takes and must be
  // converted. The answer is 2 * 10 + 3 letters of "two" = 23.
  manager.SendMessage("BoxModule", "Ask",
                      [](int64_t number, std::string_view name) { return number * 10 + int(name.size()); });
  EXPECT_EQ(takeLog(), "look; look; answer 23; ");
  EXPECT_EQ(Arg(&lid).As<BoxModule*>(), nullptr) << "a LidModule is no BoxModule";
}

TEST_F(ModuleTest, OnlyTheNewestTwentyMessagesWait) {
  // Of the messages 0 to 22 the newest twenty are 3 to 22, so 0, 1 and 2 are dropped.
  for (int i = 0; i < 23; ++i) manager.SendMessage("BoxModule", "Show", i);
  manager.CreateModule("BoxModule");
  const std::string all = takeLog();
  EXPECT_TRUE(all.starts_with("create ; show 3; ") && all.ends_with("show 22; ")) << all;
}

TEST_F(ModuleTest, AModuleIsCreatedOnceAndOnlyForAKnownClass) {
  BusinessModule* first = manager.CreateModule("BoxModule");
  EXPECT_EQ(manager.CreateModule("BoxModule"), nullptr);
  EXPECT_EQ(manager.CreateModule("NoModule"), nullptr);
  EXPECT_EQ(manager.GetModule("BoxModule"), first);
}

TEST_F(ModuleTest, AReleasedModuleReceivesNoLogin) {
  manager.CreateModule("BoxModule");
  manager.CreateModule("LidModule");
  GlobalEvent::onLoginSuccess.Invoke();
  EXPECT_EQ(takeLog(), "create ; login; ");
  manager.ReleaseAll();
  EXPECT_EQ(takeLog(), "release; release lid; ");
  GlobalEvent::onLoginSuccess.Invoke();
  manager.SendMessage("BoxModule", "Say");
  EXPECT_EQ(takeLog(), "") << "a message to a released module must wait";
  manager.CreateModule("BoxModule");
  GlobalEvent::onLoginSuccess.Invoke();
  // The waiting "Say" is delivered right after the creation. A single "login; " shows that the
  // listener of the released module is gone.
  EXPECT_EQ(takeLog(), "create ; say; login; ");
}

TEST_F(ModuleTest, ListenersAreCalledInOrderAndRemoveListenerRemovesTheNewestDuplicate) {
  struct Listener : Alive {
    void A() { callLog += 'a'; }
    void B() { callLog += 'b'; }
  } listener;
  Notice<> notice;
  notice.AddListener(listener, &Listener::A);
  notice.AddListener(listener, &Listener::B);
  notice.AddListener(listener, &Listener::A);
  notice.AddListener(owner, [&] {
    callLog += '+';
    // Changes the list of listeners while `Invoke` goes through it. Each notice adds one more,
    // which is first called by the following notice.
    notice.AddListener(owner, [] { callLog += "later"; });
  });
  notice.Invoke();
  EXPECT_EQ(takeLog(), "aba+") << "a listener added now waits for the next notice";
  notice.RemoveListener(listener, &Listener::A);
  notice.Invoke();
  // Without the newest A, the first A and B remain, hence "ab". Removing the oldest instead would
  // give "ba".
  EXPECT_EQ(takeLog(), "ab+later");
}
}  // namespace
