/*
 * Keeps the server's notes and accounts as JSON files between runs. The constructor reads the
 * notes, Load rebuilds the accounts, and Save compares both with copies of what was last written,
 * so that whatever equals its copy isn't written again. With an empty folder name, all three leave
 * the disk alone.
 */
#include "server/house/Store.h"

#include <cstdio>
#include <filesystem>
#include <random>

#include "engine/io/Files.h"

namespace {

void Write(const std::string& file, const nlohmann::json& content) {
  if (!writeFile(file, content.dump(1) + "\n")) throw std::runtime_error("cannot write " + file);
}

// Without text from the file the result is an empty object, which the constructor takes for a new
// server.
nlohmann::json Read(const std::string& file) {
  const auto text = readTextFile(file);
  return text ? nlohmann::json::parse(*text) : nlohmann::json::object();
}

}  // namespace

Store::Store(std::string folder) : folder_(std::move(folder)) {
  if (folder_.empty()) return;
  makeFolders(folder_ + "/accounts");
  const auto saved = Read(folder_ + "/house.json");
  // A game may log in with its id from another server. So each server starts at a random id, to avoid equal
  // ids
  if (saved.empty())
    notes.nextId = 1000000 + std::random_device()() % 900000;
  else
    notes = writtenNotes_ = saved.get<Notes>();
}

People Store::Load() {
  People accounts;
  if (folder_.empty()) return accounts;
  for (const auto& name : listFiles(folder_ + "/accounts", ".json")) {
    const auto saved = Read(folder_ + "/accounts/" + name);
    const auto account = std::make_shared<Account>();
    account->player = saved.at("player").get<CCPlayer>();
    account->token = saved.at("token");
    account->states.Load(saved.at("states"));
    accounts[account->Id()] = account;
  }
  return accounts;
}

void Store::Save(const People& accounts) {
  if (folder_.empty()) return;
  if (notes != writtenNotes_) Write(folder_ + "/house.json", writtenNotes_ = notes);
  const auto file = [this](const std::string& id) { return folder_ + "/accounts/" + id + ".json"; };
  for (const auto& [id, account] : accounts) {
    auto& written = written_[id];
    Written now{account->player.SerializeAsString(), written.states};
    // A change in the states is noticed only through isTouched, while the player's record is
    // compared each time.
    if (std::exchange(account->isTouched, false)) now.states = account->states.Save().dump();
    if (now == written) continue;
    Write(file(id), {{"player", account->player},
                     {"token", account->token},
                     {"states", nlohmann::json::parse(now.states)}});
    written = std::move(now);
  }
  // An entry goes only once removeFile returns true; until then each Save tries again to delete
  // the file.
  std::erase_if(written_, [&](const auto& entry) {
    return !accounts.contains(entry.first) && removeFile(file(entry.first));
  });
}
