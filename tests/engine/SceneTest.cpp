/*
 * Checks the node tree: the order of the component hooks, changes to the tree from within hooks,
 * layouts with references and callbacks, the layout check, scene loading and transforms. The
 * fixture registers the component types, redirects the asset root to a temporary folder and
 * collects the log. A typical test builds nodes from layout text or in code, runs steps of the
 * shared loop and compares the recorded hooks. Taking the hooks also empties the list, so an
 * expectation covers what happened since the previous one, and an extra or missing `takeHooks()`
 * changes the meaning of the next.
 */
#include "engine/scene/Scenes.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/scene/Resources.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
std::vector<std::string> recordedHooks;

/// Records each hook with its node's name, but only the first Update and LateUpdate.
struct HookRecorder : Component {
  // Makes `atCreate` a key that layouts can set. The two counters aren't listed, so they stay
  // internal.
  FIELDS(Component, atCreate)
  std::string atCreate;  // what the component does in Create()
  int updates = 0, lateUpdates = 0;

  void record(const char* hook) { recordedHooks.push_back(node().name() + "." + hook); }
  // Records first and acts afterwards, so "Create" comes before any hook that the action causes,
  // and is recorded even if the action throws. The lines after `destroy()` still read `atCreate`,
  // so the component must stay in memory until its hook has returned.
  void Create() override {
    record("Create");
    if (atCreate == "destroy") node().destroy();
    if (atCreate == "leave") node().setParent(nullptr);
    if (atCreate == "hide") node().setActive(false);
    if (atCreate == "fail") throw std::runtime_error("on purpose");
  }
  void Enable() override { record("Enable"); }
  void Start() override { record("Start"); }
  void Update(float) override {
    // The old value is tested, so just the first call records. That keeps the expected lists short
    // when a test runs several steps.
    if (!updates++) record("Update");
  }
  void LateUpdate(float) override {
    if (!lateUpdates++) record("LateUpdate");
  }
  void Disable() override { record("Disable"); }
  void Destroy() override { record("Destroy"); }
};

/// An abstract type. Layouts can't create it, but callbacks may name its operations.
struct Callable : Component {
  ACTIONS(Component, Call)
  virtual void Call() = 0;
};
/// Has fields of several types, to be set in layouts.
struct Friend : Callable {
  enum class Mood { Calm, Merry };
  FIELDS(Component, best, others, pair, mood, number, color, way, called, onCall)
  Maybe<Friend> best;
  std::vector<Ref<Node>> others;
  // The length is fixed, so a layout must give exactly two numbers: `[1]` is reported as "1
  // entries, 2 wanted".
  std::array<int, 2> pair{};
  Mood mood = Mood::Calm;
  int64_t number = 0;
  Color color;
  Curve way;
  int called = 0;
  Action onCall;
  void Call() override { ++called; }
};
// The result holds names without values, so their order must match the enumerators: "Merry" has
// index 1, like `Mood::Merry`. The array is static because the returned span merely refers to it.
std::span<const std::string_view> EnumNames(Friend::Mood) {
  static constexpr std::string_view names[] = {"Calm", "Merry"};
  return names;
}
/// A layout must set `needed`, which isn't a `Maybe`.
struct NeedsFriend : Component {
  FIELDS(Component, needed)
  Ref<Friend> needed;
};
// Lets a callback name a type that is more specific than the component on the node.
// "CloseFriend.Call" must fail on a plain `Friend`, whereas "Callable.Call", which names a base
// type, is accepted.
struct CloseFriend : Friend {};

class Scene : public testing::Test {
 protected:
  Scene() {
    TYPES(types(), HookRecorder, Callable, Friend, NeedsFriend, CloseFriend)
    recordedHooks.clear();
    const auto name = testing::UnitTest::GetInstance()->current_test_info()->name();
    // The test name and the process ID keep the files of tests that run at the same time apart.
    folder_ = std::filesystem::temp_directory_path() /
              (std::string("feltmoor-") + name + std::to_string(::getpid()));
    oldAssetRoot_ = assetRoot();
    setAssetRoot(folder_.string());
    setLogSink([this](LogLevel, std::string_view tag, std::string_view text) {
      logged_.push_back(std::string(tag) + ": " + std::string(text));
    });
  }
  ~Scene() override {
    // The scenes go first, while the sink still works, because destroying nodes runs hooks and may
    // log. The sink must then be removed, since it refers to this fixture. The caches are cleared
    // because another test may write a different layout under the same name.
    scenes().clear();
    setLogSink({});
    setAssetRoot(oldAssetRoot_);
    clearLayoutCaches();
    std::filesystem::remove_all(folder_);
  }
  void writeLayout(const std::string& path, std::string_view text) {
    const auto file = folder_ / "layouts" / (path + ".json");
    std::filesystem::create_directories(file.parent_path());
    // The temporary stream is closed at the end of this statement, so the text is in the file
    // before a test loads it.
    std::ofstream(file) << text;
  }
  /// Returns the hooks since the last call.
  static std::vector<std::string> takeHooks() { return std::exchange(recordedHooks, {}); }

  std::filesystem::path folder_;
  std::string oldAssetRoot_;
  std::vector<std::string> logged_;
};
}  // namespace

TEST_F(Scene, HooksRunInOrder) {
  const char* kRecorder = R"("components": [{ "type": "HookRecorder" }])";
  const std::string text = std::string(R"({ "name": "root", )") + kRecorder + R"(, "children": [
      { "name": "on", )" + kRecorder +
                           R"(, "children": [{ "name": "inside", )" + kRecorder + R"(}] },
      { "name": "off", "active": false, )" +
                           kRecorder + R"(, "children": [{ "name": "below", )" + kRecorder + R"(}] },
      { "name": "destroyed", "components": [{ "type": "HookRecorder", "atCreate": "destroy" }, { "type": "HookRecorder" }] },
      { "name": "hidden", "components": [{ "type": "HookRecorder", "atCreate": "hide" }] } ] })";
  // Every `Create` of the layout runs before the first `Enable`, with parents before their
  // children. Inactive nodes are created too, but not enabled. The second recorder of "destroyed"
  // never gets its `Create`, because the first one has destroyed the node by then. That node also
  // gets no `Disable`, as it was never enabled.
  Node& root = *instantiateText(text);
  EXPECT_THAT(takeHooks(), ElementsAre("root.Create", "on.Create", "inside.Create", "off.Create",
                                       "below.Create", "destroyed.Create", "destroyed.Destroy",
                                       "hidden.Create", "root.Enable", "on.Enable", "inside.Enable"));
  // A step finishes one kind of hook for all nodes before it begins the next: all `Start`, then
  // all `Update`, then all `LateUpdate`.
  loop().step();
  EXPECT_THAT(takeHooks(),
              ElementsAre("root.Start", "on.Start", "inside.Start", "root.Update", "on.Update",
                          "inside.Update", "root.LateUpdate", "on.LateUpdate", "inside.LateUpdate"));
  Node& off = *root.find("off");
  off.setActive(true);
  EXPECT_THAT(takeHooks(), ElementsAre("off.Enable", "below.Enable"));
  off.setActive(false);
  // "off" and "below" are already disabled here, so hiding the root must not disable them a second
  // time.
  root.setActive(false);
  EXPECT_THAT(takeHooks(),
              ElementsAre("off.Disable", "below.Disable", "root.Disable", "on.Disable", "inside.Disable"));
  off.setActive(true);  // below a hidden parent: it is enabled together with the parent
  EXPECT_THAT(takeHooks(), IsEmpty());
  root.setActive(true);
  // `Start` runs once per component, not once per `Enable`. The first three nodes had theirs in
  // the first step, so just "off" and "below" get it now.
  loop().step();
  EXPECT_THAT(takeHooks(), ElementsAre("root.Enable", "on.Enable", "inside.Enable", "off.Enable",
                                       "below.Enable", "off.Start", "below.Start", "off.Update",
                                       "below.Update", "off.LateUpdate", "below.LateUpdate"));

  const Ref<Node> reference = &off;
  // The reference must turn empty at once, without waiting for a step. The whole subtree is
  // disabled before any part of it gets `Destroy`.
  off.destroy();
  EXPECT_FALSE(reference);
  EXPECT_THAT(takeHooks(), ElementsAre("off.Disable", "below.Disable", "off.Destroy", "below.Destroy"));

  // A node made inactive gets `Create` immediately, while `Enable` waits for `setActive(true)`.
  // The step in between shows that it gets no `Start` or `Update` while hidden.
  Node* dialog = instantiateText(R"({ "name": "dialog", "components": [{ "type": "HookRecorder" }] })", &root,
                                 /*active=*/false);
  loop().step();
  EXPECT_THAT(takeHooks(), ElementsAre("dialog.Create"));
  dialog->setActive(true);
  EXPECT_THAT(takeHooks(), ElementsAre("dialog.Enable"));
}

TEST_F(Scene, HooksMayHideAndDestroyNodes) {
  struct CallbackComponent : Component {
    std::function<void()> onDisable, onDestroy;
    void Disable() override {
      // Calling an empty `std::function` would throw, and the test sets the two callbacks at
      // different times.
      if (onDisable) onDisable();
    }
    void Destroy() override {
      if (onDestroy) onDestroy();
    }
  };
  Node& root = Node::create("root");
  Node& first = Node::create("first", &root);
  Node& second = Node::create("second", &root);
  CallbackComponent& callbacks = first.add<CallbackComponent>();
  second.add<HookRecorder>();
  takeHooks();
  // The node shows itself again at once. This must not affect its neighbour.
  bool wasDisabled = false;
  callbacks.onDisable = [&] {
    // `root.destroy()` disables the node again later. Without this guard, the node would then try
    // to show itself while it is being destroyed.
    if (wasDisabled) return;
    wasDisabled = true;
    first.setActive(true);
  };
  first.setActive(false);
  EXPECT_TRUE(first.activeInTree());
  // The node destroys its neighbour and gets a new child while it is being destroyed.
  callbacks.onDestroy = [&] {
    // Destroying a node that is already being destroyed must do nothing. If it ran the hooks
    // again, "late" would be created twice.
    first.destroy();
    second.destroy();
    Node::create("late", &first).add<HookRecorder>();
  };
  // "second" gets its hooks once, although both its parent and its neighbour destroy it. "late"
  // goes down with its parent and is never enabled. The hooks weren't taken since the hiding
  // above, so the list would also show any effect that had on "second".
  root.destroy();
  EXPECT_THAT(takeHooks(), ElementsAre("second.Disable", "second.Destroy", "late.Create", "late.Destroy"));
  loop().step();
}

TEST_F(Scene, AStepReachesNodesThatAreEnabledBehindTheCurrentNode) {
  struct CallbackComponent : Component {
    std::function<void()> onStart;
    void Start() override { onStart(); }
  };
  // The order of creation matters in this test, because a step visits the components in that
  // order: "before", "current", "destroyed", "behind".
  Node& before = Node::create("before");
  before.add<HookRecorder>();
  before.setActive(false);
  CallbackComponent& current = Node::create("current").add<CallbackComponent>();
  Node& destroyed = Node::create("destroyed");
  destroyed.add<HookRecorder>();
  Node& behind = Node::create("behind");
  behind.add<HookRecorder>();
  behind.setActive(false);
  current.onStart = [&] {
    // Drops the hooks of the setup, so the list begins with what happens inside this `Start`.
    takeHooks();
    destroyed.destroy();
    // The component destroys its own node while its callback is running. The callback is stored in
    // that component, so the memory must last until it returns.
    current.node().destroy();
    for (Node* shown : {&before, &behind}) shown->setActive(true);
    // Adds so many components that their list needs new memory during the step.
    for (int i = 0; i < 1000; ++i) Node::create("filler").add<NeedsFriend>();
    Node::create("new").add<HookRecorder>();
  };
  // The pass for `Start` has reached "current" when the nodes are shown. "behind" and "new" come
  // later in the order, so they get all their hooks in this step. "before" has missed its `Start`,
  // and a component gets no `Update` before that, so it must wait.
  loop().step();
  EXPECT_THAT(takeHooks(),
              ElementsAre("destroyed.Disable", "destroyed.Destroy", "before.Enable", "behind.Enable",
                          "new.Create", "new.Enable", "behind.Start", "new.Start", "behind.Update",
                          "new.Update", "behind.LateUpdate", "new.LateUpdate"));
  loop().step();
  EXPECT_THAT(takeHooks(), ElementsAre("before.Start", "before.Update", "before.LateUpdate"))
      << "nodes before the current node must wait for the next step";
}

TEST_F(Scene, ANodeThatLeavesItsParentInCreateIsStillEnabled) {
  instantiateText(R"({ "name": "scene", "children": [
      { "name": "manager", "components": [{ "type": "HookRecorder", "atCreate": "leave" }, { "type": "HookRecorder" }],
        "children": [{ "name": "part", "components": [{ "type": "HookRecorder" }] }] },
      { "name": "other", "components": [{ "type": "HookRecorder" }] }] })");
  // The manager becomes a root during `Create`, so enabling the scene no longer reaches it from
  // above. It must be enabled separately, here after "other", and together with its child. Unlike
  // after `destroy`, its second recorder still gets `Create`.
  EXPECT_THAT(takeHooks(), ElementsAre("manager.Create", "manager.Create", "part.Create", "other.Create",
                                       "other.Enable", "manager.Enable", "manager.Enable", "part.Enable"));
}

TEST_F(Scene, AFailingCreateDisablesOnlyItsComponent) {
  Node* made =
      instantiateText(R"({ "name": "a", "components": [{ "type": "HookRecorder", "atCreate": "fail" }],
                                    "children": [{ "name": "b", "components": [{ "type": "HookRecorder" }] }] })");
  // The failure switches off the component, not its node: "a" gets no hook after `Create`, while
  // its child "b" runs as usual.
  loop().step();
  EXPECT_THAT(takeHooks(),
              ElementsAre("a.Create", "b.Create", "b.Enable", "b.Start", "b.Update", "b.LateUpdate"));
  EXPECT_FALSE(made->get<HookRecorder>()->enabled());
  EXPECT_THAT(logged_, ElementsAre(testing::HasSubstr("on purpose")));
}

TEST_F(Scene, SetItemVisibleChecksOnlyTheNodesOwnFlag) {
  Node& root = Node::create("root");
  Node& part = Node::create("part", &root);
  Node& deep = Node::create("deep", &part);
  SetItemVisible(&root, false);
  deep.setActive(true);
  SetItemVisible(&root, false);  // already hidden: nothing changes
  EXPECT_TRUE(deep.activeSelf());
  // Below a hidden parent, the flag changes in both directions.
  SetItemVisible(&part, true);
  EXPECT_TRUE(part.activeSelf());
  SetItemVisible(&part, false);
  EXPECT_FALSE(part.activeSelf());
  // `part` was hidden just before, so `deep` can be active in the tree only if this call changes
  // the flag of `part` as well.
  SetItemVisible(&root, true);  // also shows the hidden nodes below
  EXPECT_TRUE(deep.activeInTree());
}

TEST_F(Scene, ReferencesMayFormCyclesAndCrossFiles) {
  writeLayout("Person", R"({ // a comment
    "name": "Person", "components": [{ "type": "Friend", "number": 7, "pair": [1, 2] }],
    "children": [{ "name": "hat", "at": [0, 3] }, { "name": "bag" }] })");
  // "ann" is given in layers: the layout "Person", then "set", then her own components and
  // children. An entry with a known name or type changes what is there, so "hat" keeps the scale 2
  // from "set" and gets the new position. The paths start at the node itself, or at the top if
  // they begin with a slash.
  writeLayout("Meeting",
              R"({ "name": "Meeting", "components": [{ "type": "Friend", "pair": [0, 0] }], "children": [
    { "use": "Person", "name": "ann", "at": [1, 2], "set": { "hat": { "scale": 2 } }, "components": [
      { "type": "Friend", "best": "../bob", "others": ["../bob/hat", "/Meeting", "pin"], "mood": "Merry",
        "way": [[0, 0], [1, 5]], "color": "#ff000080", "onCall": "Friend.Call" },
      { "type": "Friend", "pair": [3, 4], "onCall": "HookRecorder.Nothing" } ],
      "children": [{ "name": "hat", "at": [0, 4] }, { "name": "pin" }] },
    { "use": "Person", "name": "bob", "components": [{ "type": "Friend", "best": "../ann", "onCall": "CloseFriend.Call" }] } ] })");
  Node& root = *instantiate("Meeting");
  Node& ann = *root.find("ann");
  Friend *a = ann.get<Friend>(), *b = root.find("bob")->get<Friend>();
  // "ann" refers to "bob", who comes later in the layout, and he refers back to her. References
  // can therefore be resolved only when all the nodes exist.
  EXPECT_EQ(a->best.get(), b);
  EXPECT_EQ(b->best.get(), a);
  // The 7 comes from "Person". The entry in "Meeting" doesn't mention `number`, so it must not
  // reset it.
  EXPECT_EQ(a->number, 7);
  EXPECT_EQ(a->mood, Friend::Mood::Merry);
  // The curve runs straight from (0, 0) to (1, 5), so its middle is 2.5.
  EXPECT_EQ(a->way.at(0.5f), 2.5f);
  // The last two digits of "#ff000080" are the alpha: 0x80 is 128, and 128 / 255 is about 0.502.
  EXPECT_NEAR(a->color.a, 0.5f, 0.01f);
  EXPECT_EQ(a->others[0]->path(), "Meeting/bob/hat");
  EXPECT_EQ(a->others[1].get(), &root);
  EXPECT_EQ(a->others[2].get(), ann.find("pin"));
  EXPECT_EQ(ann.find("hat")->position().y, 4);
  EXPECT_EQ(ann.find("hat")->scale().x, 2);
  EXPECT_EQ(ann.components().size(), 2u);  // a second component of the same type is added, not merged
  EXPECT_THAT(logged_, ElementsAre(testing::HasSubstr("HookRecorder.Nothing"),
                                   testing::HasSubstr("CloseFriend.Call")));

  a->onCall();
  EXPECT_EQ(a->called, 1);
  const Action storedCallback = a->onCall;
  // A copy comes from the file, not from the current state.
  ann.setPosition({9, 9, 9});
  Node& annsCopy = *copy(ann);
  EXPECT_EQ(annsCopy.position(), Vec3(1, 2, 0));
  EXPECT_EQ(annsCopy.name(), "ann");
  // The path "../bob" must lead from the copy to the same node as from the original.
  EXPECT_EQ(annsCopy.get<Friend>()->best.get(), b);
  ann.destroy();
  EXPECT_FALSE(b->best);
  loop().step();
  storedCallback();  // must do nothing, because its target is destroyed
}

TEST_F(Scene, TheCheckReportsEveryFault) {
  writeLayout("Good", R"({ "name": "Good", "components": [
      { "type": "Friend", "pair": [1, 2], "onCall": "HookRecorder.No" },
      { "type": "Friend", "pair": [1, 2], "onCall": "Callable.Call" } ] })");
  // The three ways to get `needed` wrong differ: "a" doesn't set it, "b" names a node that has no
  // `Friend`, and "d" points above the root of the layout, which the check can't judge.
  writeLayout("Bad", R"({ "name": "Bad", "colour": 1, "at": [1], "components": [
      { "type": "Friend", "pair": [1], "mood": "Sad", "number": 1.5, "color": "red", "best": "nobody", "onCall": "Friend.Sing" } ],
    "set": { "x/y": { "at": [0, 0] } },
    "children": [
      { "name": "a", "components": [{ "type": "NeedsFriend" }, { "type": "Stranger" }, { "type": "HookRecorder", "atCreat": "x" }] },
      { "name": "b", "components": [{ "type": "NeedsFriend", "needed": "../a" }] },
      { "name": "c", "use": "Nothing" },
      { "name": "d", "components": [{ "type": "NeedsFriend", "needed": "../../outside" }] } ] })");
  // The check reports nothing about "d": the node may exist outside the layout.
  const auto faults = checkLayout("Bad");
  const char* expected[] = {"Bad.json: Bad: \"set\" finds no child x/y",
                            "Bad.json: c: \"use\": no layout Nothing",
                            "Bad.json: Bad: unknown key \"colour\"",
                            "Bad.json: Bad: at: two or three numbers wanted",
                            "Bad.json: Bad/a: unknown type Stranger",
                            "Bad.json: Bad: pair: 1 entries, 2 wanted",
                            "Bad.json: Bad: mood: Sad is none of: Calm, Merry",
                            "Bad.json: Bad: number: a whole number is wanted",
                            "Bad.json: Bad: color: no colour: red",
                            "Bad.json: Bad: best: no node nobody",
                            "Bad.json: Bad: onCall: no operation Friend.Sing",
                            "Bad.json: Bad/a: needed: missing reference",
                            "Bad.json: Bad/a: atCreat: unknown field",
                            "Bad.json: Bad/b: needed: nothing of its type at ../a"};
  // The order of the faults isn't part of the promise, so the comparison ignores it.
  EXPECT_THAT(faults, testing::UnorderedElementsAreArray(expected));
  EXPECT_THAT(checkLayout("Good"), ElementsAre("Good.json: Good: onCall: no operation HookRecorder.No"));
  writeLayout("Incomplete", R"({ "name": "Incomplete", )");
  writeLayout("UsesItself", R"({ "use": "UsesItself" })");
  // The 14 faults of "Bad" and one each for "Good", "Incomplete" and "UsesItself" make 17. A
  // layout that uses itself must be reported rather than expanded without end.
  EXPECT_EQ(checkAllLayouts().size(), std::size(expected) + 3)
      << "each of the other three layouts has one fault";
  EXPECT_THAT(recordedHooks, IsEmpty()) << "the check must not run the components";
}

TEST_F(Scene, ScenesLoadOnTopOfOthersOrReplaceThem) {
  writeLayout("Start", R"({ "name": "Start", "components": [{ "type": "HookRecorder" }] })");
  writeLayout(
      "SS",
      R"({ "name": "SS", "children": [{ "use": "Part", "name": "p1" }, { "use": "Part", "name": "p2" }] })");
  writeLayout("Part", R"({ "name": "Part", "components": [{ "type": "HookRecorder" }] })");
  instantiate("Start");
  Node::create("kept").survivesSceneChange = true;
  takeHooks();
  std::vector<float> progress;
  std::string lastHook;  // before the last report of the progress
  Alive owner;
  scenes().loadOnTop("SS", owner, [&](float fraction) {
    progress.push_back(fraction);
    lastHook = recordedHooks.empty() ? "" : recordedHooks.back();
  });
  // `loadOnTop` merely requests the scene. Its nodes appear in later steps.
  EXPECT_EQ(scenes().find("SS"), nullptr);
  for (int i = 0; i < 5; ++i) loop().step();  // a scene is loaded in several steps
  EXPECT_EQ(progress.front(), 0);
  EXPECT_EQ(progress.back(), 1);
  EXPECT_EQ(lastHook, "p2.Enable") << "the scene must be complete when the progress is 1";
  EXPECT_NE(scenes().find("SS/p2"), nullptr);

  takeHooks();
  scenes().loadAlone("Missing");  // must not prevent the next call
  scenes().loadAlone("Start");
  EXPECT_NE(scenes().find("SS"), nullptr)
      << "the caller may belong to the old scene, and must be able to finish";
  loop().step();
  EXPECT_EQ(scenes().find("SS"), nullptr);
  // The old "Start" and "SS" are gone. What remains is "kept", which is marked to survive, and the
  // new "Start" after it.
  ASSERT_EQ(scenes().roots().size(), 2u);
  EXPECT_EQ(scenes().roots()[0]->name(), "kept");
  EXPECT_EQ(takeHooks().back(), "Start.Enable");
}

TEST_F(Scene, PositionsAndRotationsFollowTheParent) {
  Node& parent = Node::create("parent");
  parent.setPosition({10, 0, 0});
  parent.setEuler({0, 90, 0});
  parent.setScale(2);
  Node& node = Node::create("node", &parent);
  node.setPosition({0, 0, 3});  // yaw 90 looks along +x
  // The parent's scale makes the offset 3 * 2 = 6, its yaw turns this from +z to +x, and its
  // position adds 10, which gives 16.
  EXPECT_NEAR(glm::distance(node.worldPosition(), Vec3(16, 0, 0)), 0, 1e-5);
  // Without a parent, the local values are the world values, so the node must take over the
  // position 16, the scale 2 and the direction +x.
  node.setParent(nullptr, /*keepWorldTransform=*/true);
  EXPECT_NEAR(glm::distance(node.position(), Vec3(16, 0, 0)), 0, 1e-5);
  EXPECT_NEAR(node.scale().x, 2, 1e-5);
  EXPECT_NEAR(glm::distance(node.forward(), Vec3(1, 0, 0)), 0, 1e-5);
  node.setEuler({30, 0, 0});
  EXPECT_LT(node.forward().y, 0);  // positive pitch looks down
  for (Vec3 degrees : {Vec3(20, -130, 45), Vec3(-80, 10, -170), Vec3(90, 30, 0)}) {
    const Quat rotation = fromEuler(degrees), converted = fromEuler(toEuler(rotation));
    // Different angles can describe the same rotation, above all at a pitch of 90 degrees, so the
    // quaternions are compared instead. `q` and `-q` are the same rotation too, hence the absolute
    // value.
    EXPECT_NEAR(std::abs(glm::dot(rotation, converted)), 1, 1e-4) << "the rotations must be the same";
  }
  // A node that is scaled to 0 has no inverse. NaN would stay in the position of the child.
  parent.setScale(0);
  Node::create("child", &parent).setWorldPosition({1, 1, 1});
  EXPECT_EQ(parent.children()[0]->position(), Vec3(0));
}
