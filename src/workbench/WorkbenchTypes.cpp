/*
 * Adds the workbench's component types to the registry that `types()` returns. There is one
 * `TYPES` list for each area: puppets, layout and effects, loading, lists, camera follow and the
 * bench. No component is created here.
 */
#include "workbench/WorkbenchTypes.h"

#include "engine/scene/Scenes.h"
#include "workbench/bench/Bench.h"
#include "workbench/effects/DrawOrder.h"
#include "workbench/effects/Layouting.h"
#include "workbench/effects/LogoScroll.h"
#include "workbench/effects/ValueTweens.h"
#include "workbench/follow/CameraSmoothFollow.h"
#include "workbench/lists/FloatingInfo.h"
#include "workbench/lists/ScrollBars.h"
#include "workbench/loading/AnimationSceneCtr.h"
#include "workbench/loading/LoadingPanelCtr.h"
#include "workbench/loading/LoadingScene.h"
#include "workbench/puppet/PuppetCtr.h"

void addWorkbenchTypes() {
  using Placed::TweenValue, Placed::TweenColorValue, Placed::ValueLabel;
  // The `using` line above lets the three types from `Placed` stand in these lists by their plain
  // names. To register another workbench component, include its header and add it to the list of
  // its area.
  TYPES(types(), RagdollSmothToAnimation, RagdollController, PuppetCtr)
  TYPES(types(), UI_LogoScroll, SimpleAnchor, DistributeObj, UpdatePanelScale, EffectRenderQ, SetRenderQ,
        TweenValue, TweenColorValue, ValueLabel)
  TYPES(types(), LoadingSceneController, LoadingLogo, AppCtr, LoadingPanelCtr, LoadingSample,
        AnimationSceneCtr, IntroStarter)
  TYPES(types(), UIFloatingInfo, ItemInfoTrigger, UIScrollView_HighVersion, UIWrapContentScrollBar,
        UIScrollBounds)
  TYPES(types(), CameraSmoothFollow, CameraSmoothFollowTarget)
  TYPES(types(), ChangeSeverBtn, PingTest, CountryDiff, MeshDemo, TestDotween, TestForce, TestMusic,
        WrapperTest)
}
