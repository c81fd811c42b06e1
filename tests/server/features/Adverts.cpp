/*
 * Stands in for the web service that receives advert events, and decides which players see no
 * adverts. Requests to the `/events` page go to one shared collector, which checks a batch and
 * keeps its events by id. The console commands work on that same collector: some change how it
 * answers the next requests, the others check or list what it has stored. The ad-free flag is
 * separate from this: a purchase sets it in the player's data, and a command can set or clear it.
 */
#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "core/values/Var.h"
#include "server/core/TestServer.h"

namespace {
using Json = nlohmann::json;

/// All fields that an event may have.
const std::set<std::string> kEventFields = {
    "event_name", "event_id",   "user_id",       "timestamp", "app_id",       "app_version",  "api_level",
    "country",    "is_test",    "ad_unit_id",    "ad_name",   "aspect",       "aspect_mode",  "attempt",
    "error_code", "error_type", "loaded_aspect", "currency",  "value_micros", "screen_width", "screen_height",
    "scale",      "ok"};

/// The service that collects the games' events about adverts, each event once.
struct Collector {
  /// Name and place (`ad_name`) of each event, such as "immersive_ad_click menu_card", by its id.
  std::map<std::string, std::string> events;
  // Any value but 200 makes the collector refuse a batch before reading it, so none of its events
  // are stored.
  int status = 200;
  bool isSilent = false;  ///< accepts requests, but never answers
  // Stays true once set, and also counts requests that were refused or left without an answer.
  bool wasRequested = false;

  // Stores a batch completely or not at all: all events are checked before the first is kept.
  // Silence takes precedence over `status`.
  TestServer::WebPage HandleBatch(const TestServer::WebRequest& request) {
    constexpr size_t kMaxEvents = 10;
    wasRequested = true;
    if (isSilent) return {.hangs = true};
    if (status != 200) return {"", status};
    // Without exceptions, malformed JSON gives a discarded value, which is no object and so ends
    // in the 400 below.
    const Json batch = Json::parse(request.body, /*cb=*/nullptr, /*allow_exceptions=*/false);
    if (request.method != "POST" || !batch.is_object() || batch.size() != 1 || !batch.contains("events"))
      return {"", 400};
    const Json& newEvents = batch["events"];
    // An empty list passes, and so do 10 events; with 11, the whole batch is refused.
    if (!newEvents.is_array() || newEvents.size() > kMaxEvents ||
        !std::all_of(newEvents.begin(), newEvents.end(), IsValid))
      return {"", 400};
    // `emplace` keeps the first entry of an id, so a batch that is sent again doesn't raise the
    // counts. An event without `ad_name` is stored with a space at its end.
    for (const Json& event : newEvents)
      events.emplace(event["event_id"],
                     event["event_name"].get<std::string>() + " " + event.value("ad_name", ""));
    return {};
  }
  static bool IsValid(const Json& event) {
    if (!event.is_object() || !event.contains("event_id") || !event.contains("event_name")) return false;
    for (const auto& [name, value] : event.items())
      if (!kEventFields.contains(name)) return false;
    // The batch handler converts both values to strings, which would throw for a number.
    return event["event_id"].is_string() && event["event_name"].is_string();
  }

  /// Returns a line for each kind of event, with their number: "3 immersive_ad_click menu_card".
  std::string CountByName() const {
    std::map<std::string, int> counts;
    for (const auto& [id, name] : events) ++counts[name];
    std::string list;
    for (const auto& [name, count] : counts) list += fmt::format("{} {}\n", count, name);
    return list;
  }
};
}  // namespace

/// Adverts. Players who have bought more than the smallest pack see none. For all others, the collector
/// receives the events.
void Adverts(TestServer& server) {
  server.on<ItemBought>([](ItemBought& bought) {
    const bool isPack = bought.type == Var::ITEM_TYPE_COIN || bought.type == Var::ITEM_TYPE_GEM;
    // Ids 0 to 5 are packs of coins, 6 to 11 packs of gems. The first of each kind is the smallest.
    constexpr int kPacks = 6;
    // Ids 0 and 6 leave the remainder 0 and change nothing; id 7 leaves 1 and turns the adverts
    // off.
    if (isPack && bought.id % kPacks != 0) bought.account.player.mutable_other_data()->set_ad_free(true);
  });

  // The page and the commands hold shared ownership, because they are called after this function
  // has returned.
  const auto collector = std::make_shared<Collector>();
  server.AddPage("/events", [collector](const TestServer::WebRequest& request) {
    return collector->HandleBatch(request);
  });
  server.AddCommand("collector N", "the event collector answers with this http status",
                    [collector](const Command& command) {
                      collector->status = command.Number(0);
                      // Needed because a silent collector hangs before it looks at the status.
                      collector->isSilent = false;
                    });
  server.AddCommand("collector silent", "the event collector accepts requests, but never answers",
                    [collector](const Command&) { collector->isSilent = true; });
  server.AddCommand("collector heard EVENT PLACE N", "fails unless it has received exactly N such events",
                    [collector](const Command& command) {
                      const std::string event = command.words[0] + " " + command.words[1];
                      const auto count =
                          std::count_if(collector->events.begin(), collector->events.end(),
                                        [&](auto& received) { return received.second == event; });
                      // The number must match exactly, so surplus events fail too. Events with
                      // different ids but the same name and place add up.
                      if (count != command.Number(2))
                        throw Command::Error(fmt::format("it has received {}", count));
                    });
  server.AddCommand("collector heard nothing", "fails when it has received any request",
                    [collector](const Command&) {
                      if (collector->wasRequested) throw Command::Error("it has received a request");
                    });
  for (const bool isAdFree : {true, false})
    server.AddCommand(isAdFree ? "adfree on" : "adfree off",
                      isAdFree ? "the player sees no ads from the next login on"
                               : "the player sees ads from the next login on",
                      [isAdFree](const Command& command) {
                        command.Player().player.mutable_other_data()->set_ad_free(isAdFree);
                      });
  server.AddCommand("collector list", "lists the events that it has received",
                    [collector](const Command&) { return collector->CountByName(); });
}
