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

using Pictures = Device;

TEST_F(Pictures, EverySpriteNamedInATableExists) {
  Start();
  std::set<std::string> drawn;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(assetRoot())) {
    const auto& file = entry.path();
    const bool ownAtlas = file.extension() == ".json" && file.string().find("/atlas/") != std::string::npos;
    if (!ownAtlas && file.extension() != ".atlas") continue;
    const auto atlas = nlohmann::json::parse(*readFile(file));
    for (const auto& sprite : atlas.at("sprites").items()) drawn.insert(sprite.key());
  }

  std::vector<std::string> named;
  const auto numbered = [&named](const std::string& name, const auto& rows) {
    for (int i = 0; i < rows.size(); ++i) named.push_back(name + std::to_string(i));
  };
  numbered("Avatar_", AvatarIconData::Datas());
  numbered("Avatar_Frame", AvatarFrameData::Datas());
  numbered("Box", BoxData::Datas());
  numbered("Fragment", FragmentData::Datas());
  numbered("Table_icon", TableData::Datas());
  numbered("Table_name", TableData::Datas());
  for (const auto& country : CountryData::Datas()) named.push_back(country.m_IconName);
  for (const auto& share : ShareData::Datas())
    named.push_back("Share_icon" + std::to_string(share.GetIconId()));
  for (const auto& phrase : ChatData::Datas())
    if (phrase.m_PackId == ChatData::EMOJIS) named.push_back(phrase.m_Talking);
  for (const auto& cue : CueData::Datas()) {
    named.push_back(cue.Str_SpriteName);
    named.push_back("S_" + cue.Str_SpriteName);
    if (cue.m_Type == CueData::TYPE_BOX)
      named.insert(named.end(), std::begin(cue.Str_Fragment_SpriteName),
                   std::end(cue.Str_Fragment_SpriteName));
  }
  EXPECT_GT(named.size(), 400u);
  for (const auto& name : named) EXPECT_TRUE(drawn.contains(name)) << name;
}

}  // namespace
