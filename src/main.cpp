#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <string_view>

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

namespace {
constexpr std::string_view kHelp = R"(feltmoor [OPTION...]
  --show LAYOUT      one layout with sample data; follows its file
  --shot FILE.png    its picture, then the end
  --check            looks for faults in all layouts
  --script FILE      plays by itself
  --headless         draws into memory, as fast as possible
  --pace N           without a window, N times as fast as the clock
  --size 1280x720    of the window
  --data DIR         the player's records elsewhere
  --seed N           fixes chance
  --silent           no sound
  --newcomer         a script's player begins with the lesson
  --log              everything that happens goes to a file in DebugerLog/
  --ads=house        adverts: signs of the house; --ads=debug also tells about each
What `./play --local-server` fills in:
  --stand-ins --server HOST:PORT --web URL --authority FILE --server-pipes IN,OUT
)";

/// Throws std::invalid_argument for an unknown option, and for an option without its value. In the help, a
/// word in capitals after an option is its value.
void CheckOptions(const std::vector<std::string>& options) {
  for (size_t i = 0; i < options.size(); ++i) {
    const std::string& option = options[i];
    if (!option.starts_with('-')) continue;
    const size_t named = kHelp.find(option + " ");
    if (named == kHelp.npos) throw std::invalid_argument("no option " + option + "; --help lists them");
    const char next = kHelp[named + option.size() + 1];
    const bool wantsValue = next >= 'A' && next <= 'Z';
    if (wantsValue && (i + 1 == options.size() || options[i + 1].starts_with("--")))
      throw std::invalid_argument(option + " wants a value");
  }
}
}  // namespace

int main(int argc, char** argv) {
  try {
    Options options = readOptions(argc, argv);
    if (std::ranges::count(options.gameOptions, "--help")) return std::fputs(kHelp.data(), stdout), 0;
    CheckOptions(options.gameOptions);
    // Showing a layout must not change the player's data.
    if (!options.show.empty() && options.data.empty())
      options.data = std::filesystem::temp_directory_path() / "feltmoor-show";
    addServerScript(options.gameOptions);
    TutorialGroupCtr::showsInScripts = std::ranges::count(options.gameOptions, "--newcomer") > 0;
    const auto host = [&] { Platform::Init(makeHost(options.gameOptions)); };
    const auto start = [&] {
      host();
      if (options.headless) NetMgr::Instance().pausePerStepMs = 1;
      instantiate("scene/Start");
      StartAdverts(options.gameOptions);
    };
    const auto show = [&](const std::string& path) { return host(), ShowAlone(path); };
    const auto end = [] { g_ApplicationQuits = true; };
    return runApp(options, {addAllTypes, start, show, end, PauseServer});
  } catch (const std::invalid_argument& wrong) {
    std::fprintf(stderr, "%s\n", wrong.what());
    return 2;
  }
}
