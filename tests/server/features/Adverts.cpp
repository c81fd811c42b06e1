#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "core/values/Var.h"
#include "server/house/TestServer.h"

namespace {
using Json = nlohmann::json;

/// All fields that an event may have.
const std::set<std::string> kMembers = {
    "event_name", "event_id",   "user_id",       "timestamp", "app_id",       "app_version",  "api_level",
    "country",    "is_test",    "ad_unit_id",    "ad_name",   "aspect",       "aspect_mode",  "attempt",
    "error_code", "error_type", "loaded_aspect", "currency",  "value_micros", "screen_width", "screen_height",
    "scale",      "ok"};

/// The service that collects the games' events about adverts, each event once.
struct Collector {
  std::map<std::string, std::string> events;  // "immersive_ad_click menu_card" by id
  int status = 200;
  bool silent = false, asked = false;

  TestServer::Page Take(const TestServer::Visit& visit) {
    constexpr size_t kMost = 10;
    asked = true;
    if (silent) return {.hangs = true};
    if (status != 200) return {"", status};
    const Json batch = Json::parse(visit.body, nullptr, false);
    if (visit.method != "POST" || !batch.is_object() || batch.size() != 1 || !batch.contains("events"))
      return {"", 400};
    const Json& told = batch["events"];
    if (!told.is_array() || told.size() > kMost || !std::all_of(told.begin(), told.end(), IsGood))
      return {"", 400};
    for (const Json& event : told)
      events.emplace(event["event_id"],
                     event["event_name"].get<std::string>() + " " + event.value("ad_name", ""));
    return {};
  }
  static bool IsGood(const Json& event) {
    if (!event.is_object() || !event.contains("event_id") || !event.contains("event_name")) return false;
    for (const auto& [name, value] : event.items())
      if (!kMembers.contains(name)) return false;
    return event["event_id"].is_string() && event["event_name"].is_string();
  }

  /// Returns one line for each kind of event, such as "3 immersive_ad_click menu_card".
  std::string List() const {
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
  server.on<Bought>([](Bought& bought) {
    const bool pack = bought.type == Var::ITEM_TYPE_COIN || bought.type == Var::ITEM_TYPE_GEM;
    constexpr int kPacks = 6;  // packs of each kind; the first is the smallest
    if (pack && bought.id % kPacks != 0) bought.account.player.mutable_other_data()->set_ad_free(true);
  });

  const auto collector = std::make_shared<Collector>();
  server.Web("/events", [collector](const TestServer::Visit& visit) { return collector->Take(visit); });
  server.AddCommand("collector N", "the collector answers with this status; 200 is good",
                    [collector](const Order& order) {
                      collector->status = order.Number(0);
                      collector->silent = false;
                    });
  server.AddCommand("collector silent", "the collector takes requests and says nothing",
                    [collector](const Order&) { collector->silent = true; });
  server.AddCommand("collector heard EVENT PLACE N", "fails unless just so many of them have come",
                    [collector](const Order& order) {
                      const std::string event = order.words[0] + " " + order.words[1];
                      const auto came = std::count_if(collector->events.begin(), collector->events.end(),
                                                      [&](auto& one) { return one.second == event; });
                      if (came != order.Number(2)) throw Order::Error(fmt::format("{} have come", came));
                    });
  server.AddCommand("collector heard nothing", "fails when anybody has told it anything",
                    [collector](const Order&) {
                      if (collector->asked) throw Order::Error("somebody has asked the collector");
                    });
  for (const bool on : {true, false})
    server.AddCommand(
        on ? "adfree on" : "adfree off",
        on ? "the player sees no adverts, from the next login on" : "they do",
        [on](const Order& order) { order.Player().player.mutable_other_data()->set_ad_free(on); });
  server.AddCommand("collector list", "what the collector has heard",
                    [collector](const Order&) { return collector->List(); });
}
