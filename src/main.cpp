#include <cstdio>
#include <stdexcept>

#include "app/AppTypes.h"
#include "app/ServerScript.h"
#include "core/base/MonoSingleton.h"
#include "engine/play/App.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "platform/DesktopHost.h"
#include "platform/Platform.h"

int main(int argc, char** argv) {
  try {
    const Options options = readOptions(argc, argv);
    addServerScript(options.rest);
    const auto start = [&] {
      Platform::Init(std::make_unique<DesktopHost>(options.rest));
      if (options.headless) NetMgr::Instance().breath = 1;
      instantiate("scene/Start");
    };
    return runApp(options, addAllTypes, start, [] { g_ApplicationQuits = true; });
  } catch (const std::invalid_argument& wrong) {
    std::fprintf(stderr, "%s\n", wrong.what());
    return 2;
  }
}
