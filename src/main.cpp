#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "ads/StartAdverts.h"
#include "app/AppTypes.h"
#include "app/ServerScript.h"
#include "app/ShowAlone.h"
#include "app/StandIns.h"
#include "core/base/MonoSingleton.h"
#include "engine/play/App.h"
#include "engine/scene/Scenes.h"
#include "menu/tutorial/TutorialGroupCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"

int main(int argc, char** argv) {
  try {
    Options options = readOptions(argc, argv);
    // Whoever only looks at a layout leaves the player's records alone.
    if (!options.show.empty() && options.data.empty())
      options.data = std::filesystem::temp_directory_path() / "feltmoor-show";
    addServerScript(options.rest);
    TutorialGroupCtr::teachesScripts = std::ranges::count(options.rest, "--newcomer") > 0;
    const auto host = [&] { Platform::Init(makeHost(options.rest)); };
    const auto start = [&] {
      host();
      if (options.headless) NetMgr::Instance().breath = 1;
      instantiate("scene/Start");
      StartAdverts(options.rest);
    };
    const auto show = [&](const std::string& path) { return host(), ShowAlone(path); };
    const auto end = [] { g_ApplicationQuits = true; };
    return runApp(options, {addAllTypes, start, show, end});
  } catch (const std::invalid_argument& wrong) {
    std::fprintf(stderr, "%s\n", wrong.what());
    return 2;
  }
}
