/*
 * Starts the program: reads the command line, answers --help, checks the other options, and passes
 * runApp the callbacks that start the game, show a single layout or end the program. The callbacks
 * share the local options by reference. A std::invalid_argument from any of these steps is printed
 * and ends the program with code 2.
 */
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
  --show LAYOUT      shows one layout with sample data, and reloads it when its file changes
  --shot FILE.png    with --show: saves the layout as an image and ends
  --check            checks all layouts and prints the faults
  --script FILE      runs a script
  --headless         runs without a window, as fast as possible
  --pace N           without a window: runs N times as fast as real time
  --size 1280x720    the size of the window
  --data DIR         the folder for the player's data
  --seed N           makes all random numbers repeatable
  --silent           no sound
  --newcomer         the script begins with the tutorial
  --log              writes everything that happens to a file in DebugerLog/ in the data folder
  --ads=house        shows test ads; --ads=debug also shows the checks of each ad
`./play --local-server` sets these options:
  --stand-ins --server HOST:PORT --web URL --authority FILE --server-pipes IN,OUT
)";

/// Throws std::invalid_argument for an unknown option, and for an option without its value. An option needs a
/// value if a word in capitals follows it in kHelp.
void CheckOptions(const std::vector<std::string>& options) {
  for (size_t i = 0; i < options.size(); ++i) {
    const std::string& option = options[i];
    // Words without a dash, such as the values of options, are not checked.
    if (!option.starts_with('-')) continue;
    // The added space makes sure that the whole name matches: "--sho" is not found, although
    // "--show" is in the text. So each option in kHelp must have a space after it.
    const size_t position = kHelp.find(option + " ");
    if (position == kHelp.npos)
      throw std::invalid_argument("unknown option " + option + "; --help lists all options");
    // This is the character after that space. For "--show LAYOUT" it is 'L', so a value is needed.
    // For "--check" it is another space, because the descriptions are aligned, so none is needed.
    // A description right after a single space must therefore not begin with a capital.
    const char next = kHelp[position + option.size() + 1];
    const bool needsValue = next >= 'A' && next <= 'Z';
    if (needsValue && (i + 1 == options.size() || options[i + 1].starts_with("--")))
      throw std::invalid_argument(option + " needs a value");
  }
}
}  // namespace

int main(int argc, char** argv) {
  try {
    Options options = readOptions(argc, argv);
    // Must come before CheckOptions, which would reject --help because kHelp doesn't list it.
    if (std::ranges::count(options.gameOptions, "--help")) {
      // kHelp views a whole string literal, so a null character follows its text, as fputs
      // requires.
      std::fputs(kHelp.data(), stdout);
      return 0;
    }
    CheckOptions(options.gameOptions);
    // Showing a layout must not change the player's data.
    if (!options.show.empty() && options.data.empty())
      options.data = std::filesystem::temp_directory_path() / "feltmoor-show";
    addServerScript(options.gameOptions);
    TutorialGroupCtr::showsInScripts = std::ranges::count(options.gameOptions, "--newcomer") > 0;
    // Only defined here: the host is made when `start` or `showPreview` runs, and both do this
    // first.
    const auto initHost = [&] { Platform::Init(makeHost(options.gameOptions)); };
    const auto start = [&] {
      initHost();
      // Without a window, the game runs faster than real time. The pause gives the server time to answer.
      if (options.headless) NetMgr::Instance().pausePerStepMs = 1;
      instantiate("scene/Start");
      StartAdverts(options.gameOptions);
    };
    // A preview instantiates no start scene and starts no adverts.
    const auto showPreview = [&](const std::string& path) {
      initHost();
      return ShowAlone(path);
    };
    const auto end = [] { g_ApplicationQuits = true; };
    // The lambdas refer to local variables of this block, so they must not be called after runApp
    // returns.
    return runApp(options, {.addTypes = addAllTypes,
                            .start = start,
                            .showPreview = showPreview,
                            .end = end,
                            .onDelay = PauseServer});
  } catch (const std::invalid_argument& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
  }
}
