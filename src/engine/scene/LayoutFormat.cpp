#include "engine/scene/LayoutFormat.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "engine/io/Files.h"
#include "engine/scene/Layers.h"
#include "engine/scene/LayoutFaults.h"
#include "engine/scene/Resources.h"

namespace {

/// The arguments of the last `setShortForms`.
struct ShortFormTable {
  std::vector<ShortForm> forms;
  ShortFormExpander expand;
  const ShortForm* find(std::string_view name) const {
    for (const auto& form : forms)
      if (form.name == name) return &form;
    return nullptr;
  }
};
ShortFormTable& shortForms() {
  static ShortFormTable& instance = *new ShortFormTable;
  return instance;
}

/// The cache of files with every "use" merged in, by path.
std::map<std::string, Json, std::less<>>& expandedFiles() {
  static auto& files = *new std::map<std::string, Json, std::less<>>;
  return files;
}
/// The cache of layouts that are ready to be built, by path.
std::map<std::string, std::shared_ptr<const LayoutPart>, std::less<>>& parsedLayouts() {
  static auto& layouts = *new std::map<std::string, std::shared_ptr<const LayoutPart>, std::less<>>;
  return layouts;
}

// ---- reading and merging files

/// Returns the text of a key such as "name" or "type", or "" when there is none.
const std::string& textOf(const Json& item, const char* key) {
  static const std::string none;
  const auto it = item.find(key);
  return it != item.end() && it->is_string() ? it->get_ref<const std::string&>() : none;
}

/// Replaces short forms by their long forms, because only objects can be merged: "label": "Play" becomes
/// "label": { "text": "Play" }, true becomes {}, and false becomes null.
void toLongForms(Json& node) {
  for (auto& [key, value] : node.items()) {
    const ShortForm* form = shortForms().find(key);
    if (!form || form->mainField.empty() || value.is_object() || value.is_null()) continue;
    if (value.is_boolean())
      value = value.get<bool>() ? Json::object() : Json();
    else
      value = Json{{form->mainField, value}};
  }
}

Json parse(std::string_view text) {
  Json json = Json::parse(text, nullptr, /*allow_exceptions=*/true, /*ignore_comments=*/true);
  if (!json.is_object()) throw std::runtime_error("a node is wanted: { ... }");
  return json;
}

std::optional<Json> readJson(std::string_view path, std::vector<std::string>* errors) {
  // A downloaded layout must not read files outside the layout folders.
  if (path.starts_with('/') || path.find("..") != path.npos) return {};
  const auto text = readFile(layoutFile(path));
  if (!text) return {};
  try {
    return parse(*text);
  } catch (const std::exception& e) {
    reportLayoutFault(errors, fmt::format("{}.json: {}", path, e.what()));
    return {};
  }
}

void merge(Json& base, const Json& changes);

/// Merges each item of `changes` into the item of `base` with the same name or type (`key`). If several items
/// have this name or type, the second is merged into the second. Items without a match are appended.
void mergeList(Json& base, const Json& changes, const char* key) {
  if (!base.is_array()) base = Json::array();
  const size_t baseSize = base.size();
  std::vector<bool> isMatched(baseSize);
  for (const auto& item : changes) {
    const auto& name = textOf(item, key);
    size_t at = 0;
    while (at < baseSize && (isMatched[at] || name.empty() || textOf(base[at], key) != name)) ++at;
    if (at < baseSize) {
      isMatched[at] = true;
      merge(base[at], item);
    } else {
      base.push_back(item);
    }
  }
}

Json* findChild(Json& node, std::string_view path) {
  Json* at = &node;
  while (!path.empty()) {
    const auto cut = std::min(path.find('/'), path.size());
    const auto name = path.substr(0, cut);
    path.remove_prefix(std::min(cut + 1, path.size()));
    auto children = at->find("children");
    if (children == at->end()) return nullptr;
    const auto found =
        std::find_if(children->begin(), children->end(), [&](auto& c) { return textOf(c, "name") == name; });
    if (found == children->end()) return nullptr;
    at = &*found;
  }
  return at;
}

void merge(Json& base, const Json& changes) {
  for (const auto& [key, value] : changes.items()) {
    if (key == "use" || key == "set" || key == "show") continue;
    if (value.is_null())
      base.erase(key);
    else if (key == "children")
      mergeList(base[key], value, "name");
    else if (key == "components")
      mergeList(base[key], value, "type");
    else if (auto at = base.find(key); value.is_object() && at != base.end() && at->is_object())
      at->update(value);
    else
      base[key] = value;
  }
}

/// Merges the other layouts that a file uses into its nodes.
class Expander {
 public:
  Expander(std::string file, std::vector<std::string>* errors) : file_(std::move(file)), errors_(errors) {}

  /// Returns the node with every "use" replaced by the layout that it names.
  Json expand(Json node) {
    if (!node.is_object()) throw std::runtime_error("a node is wanted: { ... }, not " + node.dump());
    toLongForms(node);
    if (auto children = node.find("children"); children != node.end())
      for (auto& child : *children) child = expand(std::move(child));
    if (const auto use = node.find("use"); use != node.end()) {
      Json merged = readUsedLayout(use->get<std::string>(), textOf(node, "name"));
      merge(merged, node);
      if (const auto sets = node.find("set"); sets != node.end()) applySet(merged, *sets);
      return merged;
    }
    if (const auto at = node.find("set"); at != node.end()) {
      const Json sets = std::move(*at);
      node.erase(at);
      applySet(node, sets);
    }
    return node;
  }

  /// Merges the values of a "set" into the children that it names.
  void applySet(Json& into, const Json& sets) {
    for (const auto& [path, values] : sets.items()) {
      if (Json* at = findChild(into, path))
        merge(*at, expand(values));
      else
        reportLayoutFault(
            errors_, fmt::format("{}: {}: \"set\" finds no child {}", file_, textOf(into, "name"), path));
    }
  }

 private:
  Json readUsedLayout(const std::string& path, const std::string& nodeName) {
    if (const auto known = expandedFiles().find(path); known != expandedFiles().end()) return known->second;
    static int depth = 0;
    if (depth > kMaxDepth) throw std::runtime_error("layouts \"use\" each other in a circle");
    auto json = readJson(path, errors_);
    if (!json) {
      reportLayoutFault(errors_, fmt::format("{}: {}: \"use\": no layout {}", file_, nodeName, path));
      return Json::object();
    }
    // Only the layout that is shown or checked gets its sample data, not the layouts that it uses.
    json->erase("show");
    ++depth;
    try {
      json = Expander(path + ".json", errors_).expand(std::move(*json));
    } catch (...) {
      --depth;
      throw;
    }
    --depth;
    return expandedFiles().emplace(path, std::move(*json)).first->second;
  }

  static constexpr int kMaxDepth = 16;  // of layouts that "use" each other
  std::string file_;
  std::vector<std::string>* errors_;
};

// ---- from JSON to layout parts

Vec3 readVec3(const Json& value, float defaultZ) {
  Vec3 v(0, 0, defaultZ);
  if (!value.is_array() || value.size() < 2 || value.size() > 3)
    throw std::runtime_error("two or three numbers wanted");
  for (size_t i = 0; i < value.size(); ++i) v[int(i)] = value[i].get<float>();
  return v;
}

/// Reads the keys of a node into `part`, without its children. `path` names the node in messages about
/// faults.
void compileNode(const Json& node, LayoutPart& part, const std::string& path,
                 std::vector<std::string>* errors) {
  static const std::string_view knownKeys[] = {"name",     "at",         "rotate", "scale", "active", "layer",
                                               "children", "components", "use",    "set",   "show",   "//"};
  const auto fault = [&](std::string_view text) {
    reportLayoutFault(errors, fmt::format("{}: {}: {}", part.file, path, text));
  };
  const auto read = [&](const char* key, auto&& setPart) {
    const auto it = node.find(key);
    if (it == node.end()) return;
    try {
      setPart(*it);
    } catch (const std::exception& e) {
      fault(fmt::format("{}: {}", key, e.what()));
    }
  };
  for (const auto& [key, value] : node.items())
    if (std::find(std::begin(knownKeys), std::end(knownKeys), key) == std::end(knownKeys) &&
        !shortForms().find(key))
      fault(fmt::format("unknown key \"{}\"", key));

  read("at", [&](const Json& v) { part.at = readVec3(v, /*defaultZ=*/0); });
  read("rotate", [&](const Json& v) {
    part.euler = v.is_number() ? Vec3(0, 0, v.get<float>()) : readVec3(v, /*defaultZ=*/0);
  });
  read("scale", [&](const Json& v) {
    part.scale = v.is_number() ? Vec3(v.get<float>()) : readVec3(v, /*defaultZ=*/1);
  });
  read("active", [&](const Json& v) { part.active = v.get<bool>(); });
  read("layer", [&](const Json& v) { part.layer = layerNumber(v.get<std::string>()); });

  const auto add = [&](std::string type, Json values) {
    const auto make = types().find(type);
    if (!make) return fault("unknown type " + type);
    part.components.push_back({std::move(type), make, std::move(values)});
  };
  if (shortForms().expand) try {
      shortForms().expand(node, add);
    } catch (const std::exception& e) {
      fault(e.what());
    }
  // "components" may set more fields of the components that short forms have made.
  const size_t shortFormCount = part.components.size();
  std::vector<bool> isMatched(shortFormCount);
  read("components", [&](const Json& components) {
    for (const auto& component : components) {
      const auto& type = textOf(component, "type");
      Json values = component;
      values.erase("type");
      size_t at = 0;
      while (at < shortFormCount && (isMatched[at] || part.components[at].type != type)) ++at;
      if (at == shortFormCount) {
        add(type, std::move(values));
      } else {
        isMatched[at] = true;
        part.components[at].values.update(values);
      }
    }
  });
}

/// Creates the layout part for a node and everything below it.
std::shared_ptr<LayoutPart> compile(const Json& node, const std::string& file, const std::string& parentPath,
                                    std::vector<std::string>* errors) {
  auto part = std::make_shared<LayoutPart>();
  part->file = file;
  part->name = textOf(node, "name");
  const std::string path = parentPath.empty() ? part->name : parentPath + "/" + part->name;
  compileNode(node, *part, path, errors);
  if (const auto children = node.find("children"); children != node.end())
    for (const auto& child : *children) part->children.push_back(compile(child, file, path, errors));
  return part;
}

}  // namespace

void setShortForms(std::vector<ShortForm> forms, ShortFormExpander expand) {
  shortForms() = {std::move(forms), std::move(expand)};
  clearLayoutCaches();
}

std::vector<std::string> layoutsUsedBy(std::string_view path) {
  std::vector<std::string> used;
  if (const auto json = readJson(path, /*errors=*/nullptr))
    if (const auto children = json->find("children"); children != json->end())
      for (const auto& child : *children)
        if (const auto& use = textOf(child, "use"); !use.empty()) used.push_back(use);
  return used;
}
void preloadLayout(const std::string& path) {
  try {
    // Expanding a node that uses the layout stores the layout in `expandedFiles`.
    Expander(/*file=*/"", /*errors=*/nullptr).expand(Json{{"use", path}});
  } catch (const std::exception&) {  // reported when the whole layout is read
  }
}

std::string layoutFile(std::string_view path) {
  std::string firstFile;
  for (const auto& folder : layoutFolders()) {
    const std::string file = assetRoot() + "/" + folder + "/" + std::string(path) + ".json";
    if (fileExists(file)) return file;
    if (firstFile.empty()) firstFile = file;
  }
  return firstFile;
}

std::shared_ptr<const LayoutPart> readLayout(std::string_view path, std::vector<std::string>* errors,
                                             bool withSamples) {
  const bool useCache = !errors && !withSamples;
  if (useCache)
    if (const auto known = parsedLayouts().find(path); known != parsedLayouts().end()) return known->second;
  auto json = readJson(path, errors);
  if (!json) return nullptr;
  const std::string file = std::string(path) + ".json";
  try {
    const Json samples = withSamples && json->contains("show") ? std::move((*json)["show"]) : Json::object();
    json->erase("show");
    Expander expander(file, errors);
    Json expanded = expander.expand(std::move(*json));
    expander.applySet(expanded, samples);
    const auto part = compile(expanded, file, /*parentPath=*/"", errors);
    if (useCache) parsedLayouts().emplace(path, part);
    return part;
  } catch (const std::exception& e) {
    reportLayoutFault(errors, fmt::format("{}: {}", file, e.what()));
    return nullptr;
  }
}

std::shared_ptr<const LayoutPart> readLayoutText(std::string_view text, std::string file,
                                                 std::vector<std::string>* errors) {
  try {
    return compile(Expander(file, errors).expand(parse(text)), file, /*parentPath=*/"", errors);
  } catch (const std::exception& e) {
    reportLayoutFault(errors, file + ": " + e.what());
    return nullptr;
  }
}

void clearLayoutCaches() {
  parsedLayouts().clear();
  expandedFiles().clear();
}
