/*
 * Checks that the sprite names derived from the item and play tables occur in the atlases under
 * the asset root. The test gathers the sprite keys of the atlases into one set, builds the list of
 * required names from the table rows, and then looks up each name in the set.
 */
#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "Device.h"
#include "data/tables/items/AvatarFrameData.h"
#include "data/tables/items/AvatarIconData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/items/TableData.h"
#include "data/tables/play/ChatData.h"
#include "data/tables/play/CountryData.h"
#include "data/tables/play/ShareData.h"
#include "engine/scene/Resources.h"

namespace {

using TableImages = Device;  // the fixture: a device with an empty data folder

TEST_F(TableImages, EverySpriteNamedInADataTableExists) {
  Start();
  std::set<std::string> existing;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(assetRoot())) {
    const auto& file = entry.path();
    // Atlases in the folder atlas/ are .json files, those in packages are .atlas files.
    const bool isBuiltInAtlas =
        file.extension() == ".json" && file.string().find("/atlas/") != std::string::npos;
    if (!isBuiltInAtlas && file.extension() != ".atlas") continue;
    // Both kinds of atlas contain JSON. A malformed file or one without `sprites` throws here, so
    // it isn't skipped silently.
    const auto atlas = nlohmann::json::parse(*readFile(file));
    for (const auto& sprite : atlas.at("sprites").items()) existing.insert(sprite.key());
  }

  std::vector<std::string> required;
  // The number is the row's position, not an id from the row: three rows require Avatar_0,
  // Avatar_1 and Avatar_2.
  const auto addNumbered = [&required](const std::string& name, const auto& rows) {
    for (int i = 0; i < rows.size(); ++i) required.push_back(name + std::to_string(i));
  };
  addNumbered("Avatar_", AvatarIconData::Datas());
  addNumbered("Avatar_Frame", AvatarFrameData::Datas());
  addNumbered("Box", BoxData::Datas());
  addNumbered("Fragment", FragmentData::Datas());
  addNumbered("Table_icon", TableData::Datas());
  addNumbered("Table_name", TableData::Datas());
  for (const auto& country : CountryData::Datas()) required.push_back(country.m_IconName);
  for (const auto& share : ShareData::Datas())
    required.push_back("Share_icon" + std::to_string(share.GetIconId()));
  // For emojis, `m_Talking` holds a sprite name.
  for (const auto& phrase : ChatData::Datas())
    if (phrase.m_PackId == ChatData::EMOJIS) required.push_back(phrase.m_Talking);
  for (const auto& cue : CueData::Datas()) {
    required.push_back(cue.Str_SpriteName);
    required.push_back("S_" + cue.Str_SpriteName);  // the cue's icon
    if (cue.m_Type == CueData::TYPE_BOX)
      required.insert(required.end(), std::begin(cue.Str_Fragment_SpriteName),
                      std::end(cue.Str_Fragment_SpriteName));
  }
  // Without this check, empty tables would leave nothing to look up, and the test would pass.
  EXPECT_GT(required.size(), 400u);
  // EXPECT continues after a failure, so one run lists all missing names.
  for (const auto& name : required) EXPECT_TRUE(existing.contains(name)) << name;
}

}  // namespace
