/*
 * Changes and queries the items that a player owns. The maps use the id as decimal text, so
 * lookups go through `Key`, while avatars and frames are plain lists to which the add methods
 * append only new ids. Adding a cue or table again leaves its entry as it is, but boxes and
 * fragments are counted. A changed durability is passed on to the shop's text only if the record
 * is marked `isOwn`.
 */
#include "data/records/AssetData.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/records/RecordJson.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/items/TableData.h"

namespace {

template <class Map>
int AmountOf(const Map& map, int id) {
  // `find` doesn't add an entry for an item that isn't there, as `operator[]` would.
  const auto found = map.find(AssetData::Key(id));
  return found == map.end() ? 0 : found->second.num;
}

/// Adds 1 to the amount of an item. For a new item the amount stays 0, until the server's next list contains
/// the right amount.
template <class Map>
void AddOne(Map& map, int id) {
  const auto [entry, isNew] = map.try_emplace(AssetData::Key(id));
  // A new entry still has id 0 here. For an existing entry this changes nothing.
  entry->second.id = id;
  // For example, the first `AddBox(1)` leaves the amount at 0, so `HasOwnBox` doesn't count it
  // yet; a second call makes it 1.
  if (!isNew) ++entry->second.num;
}

bool Contains(const std::vector<int>& ids, int id) {
  return std::find(ids.begin(), ids.end(), id) != ids.end();
}

}  // namespace

void AssetData::InitData() {
  // Without a first cue in the data, the player gets only the table.
  if (const auto* first = CueData::Datas().At(0)) AddCue(*first);
  AddTable(0);
}

void AssetData::AddCue(const CueData& cue) {
  // An owned cue keeps its remaining shots and its counters. A new one starts with a full charge.
  cues.try_emplace(Key(cue.m_Id), DD_Cue{.id = cue.m_Id, .durability = cue.m_Durability});
}

void AssetData::AddTable(int id) { tables.try_emplace(Key(id), DD_Table{id, -1}); }
void AssetData::AddBox(int id) { AddOne(boxes, id); }
void AssetData::AddFragment(int id) { AddOne(framgents, id); }

void AssetData::AddAvatar(int id) {
  if (!IsOwnAvatar(id)) avatarIds.push_back(id);
}

void AssetData::AddAvatarFrame(int id) {
  if (!IsOwnAvatarFrame(id)) avatarFrameIds.push_back(id);
}

bool AssetData::IsOwnCue(const CueData& cue) const { return IsOwnCue(cue.m_Id); }

const DD_Cue* AssetData::Get_DDCue(int cueId) const {
  const auto found = cues.find(Key(cueId));
  return found == cues.end() ? nullptr : &found->second;
}

// Reuses the const lookup. Casting const away is valid, because this overload is called only on a
// record that isn't const, so its cues aren't const either.
DD_Cue* AssetData::Get_DDCue(int cueId) { return const_cast<DD_Cue*>(std::as_const(*this).Get_DDCue(cueId)); }

int AssetData::GetDurability(const CueData& cue) const {
  const auto* ownedCue = Get_DDCue(cue.m_Id);
  return ownedCue ? ownedCue->durability : cue.m_Durability;
}

bool AssetData::IsCueDurabilityEnough(int cueId) const {
  const auto* ownedCue = Get_DDCue(cueId);
  // Compares with 0 instead of asking for a positive number, because -1 stands for unlimited shots
  // and must pass.
  return ownedCue && ownedCue->durability != 0;
}

bool AssetData::IsCueAutoCharge(const CueData& cue) const {
  const auto* ownedCue = Get_DDCue(cue.m_Id);
  return ownedCue && ownedCue->autoCharge;
}

bool AssetData::IsCanCompose(const CueData& cue) const {
  // Only checks the number of pieces and doesn't use them up.
  return GetFragmentNum(FragmentData::GetFragmentIdByCueId(cue.m_Id)) >= Var::CUE_FRAGMENT_NUM;
}

void AssetData::UseDurability(int cueId) {
  auto* ownedCue = Get_DDCue(cueId);
  // Stops at 0 and leaves -1 alone, so an unlimited cue stays unlimited. With 1 shot left, one
  // call gives 0 and the next changes nothing.
  if (!ownedCue || ownedCue->durability <= 0) return;
  --ownedCue->durability;
  UpdateDurabilityText(*ownedCue);
}

void AssetData::FullDurability(const CueData& cue) {
  if (auto* ownedCue = Get_DDCue(cue.m_Id)) {
    ownedCue->durability = cue.m_Durability;
    UpdateDurabilityText(*ownedCue);
  }
}

void AssetData::SetCueAutoCharge(const CueData& cue, bool on) {
  if (auto* ownedCue = Get_DDCue(cue.m_Id)) ownedCue->autoCharge = on;
}

void AssetData::UpdateDurabilityText(const DD_Cue& cue) const {
  if (isOwn) CueData::Update_Str(&cue);
}

bool AssetData::IsOwnTable(const TableData& table) const { return IsOwnTable(table.m_id); }
int AssetData::GetBoxNum(int id) const { return AmountOf(boxes, id); }
int AssetData::GetFragmentNum(int id) const { return AmountOf(framgents, id); }
bool AssetData::HasOwnBox() const { return GetBoxNum(0) > 0 || GetBoxNum(1) > 0 || GetBoxNum(2) > 0; }
bool AssetData::IsOwnAvatar(int id) const { return Contains(avatarIds, id); }
bool AssetData::IsOwnAvatarFrame(int id) const { return Contains(avatarFrameIds, id); }

std::string AssetData::ToJsonString() const {
  auto json = ToRecordJson(*this);
  json["prefsKey"] = prefsKey;
  return RecordText(json);
}

std::vector<std::string> AssetData::ReadJsonString(std::string_view text) {
  return ReadRecordText(text, *this);
}
