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
  using Placed::TweenValue, Placed::TweenColorValue, Placed::ShowsValue;
  TYPES(types(), RagdollSmothToAnimation, RagdollController, PuppetCtr)
  TYPES(types(), UI_LogoScroll, SimpleAnchor, DistributeObj, UpdatePanelScale, EffectRenderQ, SetRenderQ,
        TweenValue, TweenColorValue, ShowsValue)
  TYPES(types(), LoadingSceneController, LoadingLogo, AppCtr, LoadingPanelCtr, LoadingSample,
        AnimationSceneCtr, PlaysIntro)
  TYPES(types(), UIFloatingInfo, ShowsInfo, UIScrollView_HighVersion, UIWrapContentScrollBar, UIScrollBounds)
  TYPES(types(), CameraSmoothFollow, CameraSmoothFollowTarget)
  TYPES(types(), ChangeSeverBtn, PingTest, CountryDiff, MeshDemo, TestDotween, TestForce, TestMusic,
        WrapperTest)
}
