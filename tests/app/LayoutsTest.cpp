/*
 * Loads each layout by itself, draws it at several window widths and fails if the error log grows.
 * The renderer is headless, and global state is set up before the test and undone after it,
 * because scenes, modules and the renderer outlive a single layout.
 */
#include <gtest/gtest.h>

#include <cstdio>

#include "app/AppTypes.h"
#include "app/ShowAlone.h"
#include "core/module/ModuleManager.h"
#include "data/GameData.h"
#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Stage.h"
#include "engine/scene/Resources.h"
#include "engine/scene/SceneRunner.h"
#include "engine/scene/Scenes.h"
#include "platform/Platform.h"

namespace {

/// Draws layouts as --show does, in windows of four shapes.
class Layouts : public testing::Test {
 protected:
  static constexpr int kHeight = 240;  // pixels

  void SetUp() override {
    GameData::Restart();
    Platform::Init();
    setRenderer(makeRenderer({.width = 320, .height = kHeight, .headless = true, .samples = 0}));
    // Skipping here also skips the test body, but TearDown still runs, so it must cope without a
    // renderer.
    if (!renderer()) GTEST_SKIP() << "no OpenGL ES 3.0 here";
    if (!types().find("PreLoadingCtr")) addAllTypes();
    includePackages();
    loadAtlases();
    SceneRunner::instance().isPreview = true;
  }
  void TearDown() override {
    SceneRunner::instance().isPreview = false;
    // The scenes go while the renderer still exists.
    scenes().clear();
    setRenderer(nullptr);
  }
  void DrawAt(int width) {
    renderer()->resize(width, kHeight);
    touch().onResize();
    // A few steps let the layout adapt to the new width before it is drawn.
    stage.steps(3);
    renderer()->drawFrame();
  }

  Stage stage;
};

TEST_F(Layouts, EveryLayoutDrawsWithoutErrorsInEveryWindow) {
  for (const auto& path : allLayouts()) {
    std::printf("%s\n", path.c_str());  // names the layout when errors follow or the test crashes
    std::fflush(stdout);
    // The error count only grows, so each layout is compared with its own start.
    const int oldErrorCount = loggedErrorCount();
    EXPECT_TRUE(ShowAlone(path)) << path;
    for (const int width : {320, 400, 427, 533}) DrawAt(width);  // 4:3, 5:3, 16:9, 20:9
    EXPECT_EQ(loggedErrorCount(), oldErrorCount) << path << " logs errors";
    scenes().clear();
    ModuleManager::Instance().ReleaseAll();  // the next layout's `Game` creates new modules
  }
}

}  // namespace
