#include "server/core/Store.h"

#include <cstdio>
#include <filesystem>
#include <random>

#include "engine/io/Files.h"

namespace {

constexpr auto kGeneralFile = "/house.json";  // an old name, with which existing data is found

void WriteJsonFile(const std::string& file, const nlohmann::json& content) {
  if (!writeFile(file, content.dump(/*indent=*/1) + "\n")) throw std::runtime_error("cannot write " + file);
}

nlohmann::json ReadJsonFile(const std::string& file) {
  const auto text = readTextFile(file);
  return text ? nlohmann::json::parse(*text) : nlohmann::json::object();
}

}  // namespace

Store::Store(std::string folder) : folder_(std::move(folder)) {
  if (folder_.empty()) return;
  makeFolders(folder_ + "/accounts");
  const auto saved = ReadJsonFile(folder_ + kGeneralFile);
  // A game may log in with its id from another server. So each new server starts at a random id, which avoids
  // equal ids.
  if (saved.empty())
    general.nextId = 1000000 + std::random_device()() % 900000;
  else
    general = savedGeneral_ = saved.get<GeneralData>();
}

AccountsById Store::Load() {
  AccountsById accounts;
  if (folder_.empty()) return accounts;
  for (const auto& name : listFiles(folder_ + "/accounts", ".json")) {
    const auto saved = ReadJsonFile(folder_ + "/accounts/" + name);
    const auto account = std::make_shared<Account>();
    account->player = saved.at("player").get<CCPlayer>();
    account->token = saved.at("token");
    account->states.Load(saved.at("states"));
    accounts[account->Id()] = account;
  }
  return accounts;
}

void Store::Save(const AccountsById& accounts) {
  if (folder_.empty()) return;
  if (general != savedGeneral_) WriteJsonFile(folder_ + kGeneralFile, savedGeneral_ = general);
  const auto file = [this](const std::string& id) { return folder_ + "/accounts/" + id + ".json"; };
  for (const auto& [id, account] : accounts) {
    auto& saved = savedAccounts_[id];
    SavedAccount now{account->player.SerializeAsString(), saved.states};
    // `hasUnsavedStates` is true for each new or loaded account, so `now.states` is never empty.
    if (std::exchange(account->hasUnsavedStates, false)) now.states = account->states.Save().dump();
    if (now == saved) continue;
    WriteJsonFile(file(id), {{"player", account->player},
                             {"token", account->token},
                             {"states", nlohmann::json::parse(now.states)}});
    saved = std::move(now);
  }
  // Deletes the files of deleted accounts
  std::erase_if(savedAccounts_, [&](const auto& entry) {
    return !accounts.contains(entry.first) && removeFile(file(entry.first));
  });
}
