/*
 * Builds small node trees and checks the helpers that show and hide subtrees, create singletons on
 * demand, scale nodes to the screen width and test a point against a box. The fixture gives each
 * test a root node; its destructor clears the scenes and sets the global factor `adjustScaleX`
 * back to 1. The quit flag is global too, so the test that sets it must reset it itself.
 */
#include <gtest/gtest.h>

#include "core/base/MonoSingleton.h"
#include "core/screen/DeviceUtil.h"
#include "core/screen/FullScreenAdaptor.h"
#include "core/screen/ReAdapterScreen.h"
#include "core/screen/ScreenAdaptor.h"
#include "core/util/Util3D.h"
#include "engine/scene/Scenes.h"

namespace {
struct SceneHelpers : testing::Test {
  ~SceneHelpers() override {
    scenes().clear();
    DeviceUtil::adjustScaleX = 1;
  }
  Node& root = Node::create("root");
};

TEST_F(SceneHelpers, ShowingANodeAlsoShowsItsHiddenChildren) {
  Node &child = Node::create("child", &root), &deep = Node::create("deep", &child);
  child.setActive(false);
  SetItemVisible(&root, true);
  EXPECT_FALSE(child.activeSelf()) << "the node was already visible: nothing may change";
  SetItemVisible(&root, false);
  EXPECT_FALSE(deep.activeSelf());
  SetItemVisible(&root, true);
  EXPECT_TRUE(child.activeSelf() && deep.activeSelf());
  // `activeSelf` reports the node's own flag, so `child` stays active below a root that was hidden
  // alone.
  SetItemVisible(&root, false, /*withChildren=*/false);
  EXPECT_TRUE(child.activeSelf());
  SetItemVisible(Ref<Node>(), true);  // no node: nothing happens
}

struct Hub : MonoSingleton<Hub> {
  void InitSingleton() override { ++inits; }
  static inline int inits = 0;
};

TEST_F(SceneHelpers, ASingletonIsCreatedOnDemandButNotAtTheEnd) {
  Hub& placed = root.add<Hub>();
  EXPECT_EQ(Hub::Instance(), &placed);
  EXPECT_EQ(Hub::inits, 0);  // InitSingleton is only called for a component that Instance() creates
  // Destroys `placed` together with its node, so the next `Instance()` has to create a component.
  scenes().clear();
  ASSERT_TRUE(Hub::Instance());
  EXPECT_EQ(Hub::Instance()->node().name(), "[Singleton]Hub");
  EXPECT_EQ(Hub::inits, 1);
  scenes().clear();
  g_ApplicationQuits = true;
  EXPECT_EQ(Hub::Instance(), nullptr);
  g_ApplicationQuits = false;
}

TEST_F(SceneHelpers, AdaptorsFitNarrowAndWideScreens) {
  Node &stretched = Node::create("stretched", &root), &inner = Node::create("inner", &stretched);
  auto& shrink = root.add<ScreenAdaptor>();
  auto& fill = stretched.add<FullScreenAdaptor>();
  auto& keep = inner.add<ReAdapterScreen>();
  shrink.adjustPos = true;
  // With `adjustPos`, x follows the factor and y stays: 100 * 0.8 = 80, 50 stays 50.
  root.setPosition({100, 50, 0});

  DeviceUtil::adjustScaleX = 0.8f;              // 4:3
  for (int i = 0; i < 2; ++i) shrink.Resize();  // the second call must change nothing
  fill.Resize();
  EXPECT_EQ(root.scale(), Vec3(0.8f, 0.8f, 1));
  EXPECT_EQ(root.position(), Vec3(80, 50, 0));
  EXPECT_EQ(stretched.scale(), Vec3(1)) << "the node has already shrunk with its parent";

  DeviceUtil::adjustScaleX = 1.25f;  // wider than the design
  shrink.Resize();
  fill.Resize();
  EXPECT_EQ(root.scale(), Vec3(1));
  EXPECT_EQ(stretched.scale(), Vec3(1.25f, 1, 1));

  // The parent is only narrower. So `inner` must become lower by the same factor, to keep its proportions.
  stretched.setScale({0.8f, 1, 1});
  // The parent's scale is 0.8 in x and 1 in y, so y becomes 0.8 and x stays 1. Applying the factor
  // again on the second call would give 0.64.
  for (int i = 0; i < 2; ++i) keep.Resize();
  EXPECT_NEAR(inner.scale().y, 0.8f, 1e-5);
  EXPECT_EQ(inner.scale().x, 1);
}

TEST_F(SceneHelpers, TheBoundsAreTwiceAsLargeAsTheBox) {
  auto& box = root.add<BoxVolume>();
  box.size = Vec3(2);
  // A box of size 2 reaches 1 from its centre, but the bounds reach 2: 1.5 is inside, and 2,
  // exactly on the edge, is outside.
  EXPECT_TRUE(Util3D::IsInBoxColliderBounds(box, {1.5f, 0, 0}));
  EXPECT_FALSE(Util3D::IsInBoxColliderBounds(box, {2, 0, 0}));
}
}  // namespace
