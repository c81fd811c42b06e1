/*
 * Tests helpers of the workbench: components that lay out nodes, the loading scene with its tips,
 * and the computation of a shot from plain records. The layout tests load a small tree and run a
 * few frames before they measure, because the components do their work during frames. The shot
 * needs neither a stage nor nodes. The tip index, the scene state and the current loading scene
 * are global, so the tip test sets its own start and clears up at its end.
 */
#include <gtest/gtest.h>

#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "pool/EightBallVsRule.h"
#include "pool/PoolTable.h"
#include "workbench/Types.h"
#include "workbench/bench/VerifyResult.h"
#include "workbench/effects/Layouting.h"
#include "workbench/loading/LoadingScene.h"
#include "workbench/loading/LoadingTips.h"

namespace {

class Helpers : public testing::Test {
 protected:
  // A new fixture is built for each test, so this call has to bear being repeated.
  Helpers() { addTypesOnce(); }
};

/// The target is not in the middle of the screen, and its pivot is a corner.
TEST_F(Helpers, AnAnchorFollowsTheEdgesForAnyPivot) {
  Stage stage;
  Node* root = stage.load(R"({ "children": [
    { "name": "target", "size": [200, 100], "at": [50, 30], "components": [{ "type": "Widget", "pivot": "BottomLeft" }] },
    { "name": "anchored", "size": [1, 1], "components": [{ "type": "SimpleAnchor", "Target": "../target", "Left": 10, "Right": 0, "RightPivot": "Center" }] }] })");
  stage.steps(2);
  // With its pivot at the bottom left, the target covers x from 50 to 250 and y from 30 to 130.
  // The anchored widget must reach from 50 + 10 = 60 to the middle at 150: it is 90 wide with its
  // centre at 105. It takes the full height, so its centre is at y = 80.
  const Widget& anchored = *root->find("anchored")->get<Widget>();
  EXPECT_NEAR(anchored.size.x, 90, 0.5f)
      << "must reach from 10 units inside the target's left edge to its middle";
  EXPECT_NEAR(anchored.size.y, 100, 0.5f);
  EXPECT_NEAR(anchored.node().position().x, 50 + 10 + 45, 0.5f);
  EXPECT_NEAR(anchored.node().position().y, 30 + 50, 0.5f);
}

TEST_F(Helpers, CopiesAreCentredOnTheirNode) {
  Stage stage;
  Node* root = stage.load(R"({ "children": [{ "name": "line", "at": [100, 0],
    "components": [{ "type": "DistributeObj", "num": 3, "pattern": "ball", "areaLength": 80 }],
    "children": [{ "name": "ball", "active": false }] }] })");
  stage.steps(2);
  for (int i = 0; i < 3; ++i) {
    const Node* ball = root->find("line/ball" + std::to_string(i));
    ASSERT_TRUE(ball && ball->activeInTree());
    // Three copies over a length of 80 are 80 / 2 = 40 apart: -40, 0 and 40. The positions are
    // relative to `line`, so its own x of 100 doesn't appear.
    EXPECT_FLOAT_EQ(ball->position().x, float(i - 1) * 40);
  }
}

TEST_F(Helpers, AListIsScaledEvenlyOnceItsParentHasASize) {
  Stage stage;
  Node* root = stage.load(R"({ "children": [{ "name": "popsIn", "scale": [0, 0, 0], "children": [
    { "name": "list", "panel": { "clip": true, "clipSize": [100, 50] }, "scroll": { "vertical": true },
      "components": [{ "type": "UpdatePanelScale" }], "children": [{ "name": "row" }] }] }] })");
  stage.steps(5);
  const Node& list = *root->find("popsIn/list");
  EXPECT_EQ(list.scale(), Vec3(1)) << "a parent with scale 0 must not change the list";
  // The parent now stretches the width alone. The list must undo the distortion, and its clip
  // width doubles from 100 to 200 to cover the same area.
  root->find("popsIn")->setScale({2, 1, 1});
  stage.steps(3);
  EXPECT_FLOAT_EQ(list.worldScale().x, list.worldScale().y);
  EXPECT_FLOAT_EQ(list.get<Panel>()->clipSize.x, 200) << "the list must show as much as before";
}

TEST_F(Helpers, EachLoadingSceneShowsTheNextTip) {
  Stage stage;
  int& next = GameData::Instance().settingData.loadingTipId;
  next = 0;
  std::vector<std::string> tips;
  // One call more than there are tips, so the last entry shows the return to the first tip. The
  // next tip after this loop is therefore `tips[1]`, which the loading scene must show below.
  for (int i = 0; i <= LoadingTipManager::TIP_NUM; ++i)
    tips.push_back(LoadingTipManager::Instance().GetTip());
  EXPECT_EQ(tips[0], "Tips: Hit the ball low to draw it back.");
  EXPECT_NE(tips[1], tips[0]);
  EXPECT_EQ(tips.back(), tips[0]) << "after the last tip, the first must follow";

  LoadingSceneController::EnterScene_Loading();
  stage.steps(2);
  // This reference becomes empty when the scene is destroyed, which is how the test sees that the
  // second scene has replaced the first.
  const Ref<LoadingSceneController> first = LoadingSceneController::Instance;
  ASSERT_TRUE(first);
  EXPECT_EQ(GameState::Instance().M_SceneState, SceneState::LOADING);
  EXPECT_EQ(first->view->infoLabel->text, tips[1]);
  LoadingSceneController::EnterScene_Loading();
  stage.steps(2);
  EXPECT_FALSE(first) << "only the newest scene may stay";
  // The scene and the state would otherwise remain for the tests that follow.
  LoadingSceneController::Instance->node().destroy();
  GameState::Instance().Reset();
}

TEST_F(Helpers, AShotIsComputedFromPlainRecords) {
  constexpr float kStrength = 1500;
  // The cue ball and ball 1 in a line. All other balls are potted.
  std::vector<VerifyResult::BallStatus> balls = {{.ball_id = 0, .pos_x = -300}, {.ball_id = 1, .pos_x = 300}};
  // Potted balls are still listed, so that the records cover all 16 balls and the index equals the
  // ball's id.
  for (int id = 2; id < 16; ++id)
    balls.push_back({.ball_id = id, .is_visible = false, .is_available = false});
  const auto after = VerifyResult::compute({.strength = kStrength, .balls = balls});
  ASSERT_EQ(after.balls.size(), 16u);
  EXPECT_GT(after.balls[1].pos_x, 300) << "the ball was hit straight on";
  EXPECT_FALSE(after.balls[2].is_available) << "a potted ball must stay potted";
  // The same shot must lead to the computed result again. With the starting positions as the
  // claimed result the test must fail, since ball 1 has moved.
  EXPECT_TRUE(VerifyResult::test(/*aim_angle=*/0, /*aim_px=*/0, /*aim_py=*/0, kStrength, balls, after.balls));
  EXPECT_FALSE(VerifyResult::test(/*aim_angle=*/0, /*aim_px=*/0, /*aim_py=*/0, kStrength, balls, balls));
}

}  // namespace
