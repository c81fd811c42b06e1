#include "engine/scene/LayoutFormat.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Resources.h"
#include "engine/scene/SceneRunner.h"

namespace {

struct Short {
  std::vector<std::string> keys;
  Shorthands expand;
};
Short& shorthands() {
  static Short& instance = *new Short;
  return instance;
}
std::map<std::string, std::shared_ptr<const LayoutPart>, std::less<>>& parsed() {
  static auto& layouts = *new std::map<std::string, std::shared_ptr<const LayoutPart>, std::less<>>;
  return layouts;
}

void report(std::vector<std::string>* errors, std::string text) {
  if (errors)
    errors->push_back(std::move(text));
  else
    logLine(LogLevel::Warning, "layout", text);
}

// ---- reading and merging files

std::optional<Json> readJson(std::string_view path, std::vector<std::string>* errors) {
  const std::string file = assetRoot() + "/layouts/" + std::string(path) + ".json";
  std::ifstream in(file, std::ios::binary);
  if (!in) return {};
  std::stringstream text;
  text << in.rdbuf();
  try {
    return Json::parse(text.str(), nullptr, true, /*ignore_comments=*/true);
  } catch (const std::exception& e) {
    report(errors, fmt::format("{}.json: {}", path, e.what()));
    return {};
  }
}

const std::string& nameOf(const Json& item, const char* key) {
  static const std::string none;
  const auto it = item.find(key);
  return it != item.end() && it->is_string() ? it->get_ref<const std::string&>() : none;
}

void merge(Json& base, const Json& over);

/// Items with a name (or type) that the list has are merged into it, others appended.
void mergeList(Json& base, const Json& over, const char* key) {
  if (!base.is_array()) base = Json::array();
  for (const auto& item : over) {
    const auto& name = nameOf(item, key);
    const auto at = std::find_if(base.begin(), base.end(), [&](auto& b) { return !name.empty() && nameOf(b, key) == name; });
    if (at != base.end())
      merge(*at, item);
    else
      base.push_back(item);
  }
}

Json* childAt(Json& node, std::string_view path) {
  Json* at = &node;
  while (!path.empty()) {
    const auto cut = std::min(path.find('/'), path.size());
    const auto name = path.substr(0, cut);
    path.remove_prefix(std::min(cut + 1, path.size()));
    auto children = at->find("children");
    if (children == at->end()) return nullptr;
    const auto found = std::find_if(children->begin(), children->end(), [&](auto& c) { return nameOf(c, "name") == name; });
    if (found == children->end()) return nullptr;
    at = &*found;
  }
  return at;
}

std::string mainValueOf(std::string_view shortForm) {
  return shortForm == "label" ? "text" : shortForm == "button" ? "click" : shortForm == "picture" ? "texture" : "name";
}

void merge(Json& base, const Json& over) {
  for (const auto& [key, value] : over.items()) {
    if (key == "use" || key == "set" || key == "show") continue;
    if (key == "children")
      mergeList(base[key], value, "name");
    else if (key == "components")
      mergeList(base[key], value, "type");
    else if (value.is_object() && base.contains(key) && base[key].is_object())
      base[key].update(value);
    else if (!value.is_object() && base.contains(key) && base[key].is_object() && value.is_string())
      base[key][mainValueOf(key)] = value;  // a plain text replaces the main value of a long form
    else
      base[key] = value;
  }
}

/// Replaces every "use" by the layout it names.
Json expand(Json node, const std::string& file, std::vector<std::string>* errors, int depth = 0) {
  if (depth > 16) {
    report(errors, file + ": \"use\" goes round in a circle");
    return Json::object();
  }
  if (auto children = node.find("children"); children != node.end())
    for (auto& child : *children) child = expand(std::move(child), file, errors, depth);
  const auto apply = [&](Json& into, const Json& sets) {
    for (const auto& [path, values] : sets.items()) {
      if (Json* at = childAt(into, path))
        merge(*at, expand(values, file, errors, depth));
      else
        report(errors, fmt::format("{}: {}: \"set\" finds no child {}", file, nameOf(node, "name"), path));
    }
  };
  if (const auto use = node.find("use"); use != node.end()) {
    const std::string path = use->get<std::string>();
    auto base = readJson(path, errors);
    if (!base) {
      report(errors, fmt::format("{}: {}: \"use\": no layout {}", file, nameOf(node, "name"), path));
      base = Json::object();
    }
    base->erase("show");
    Json merged = expand(std::move(*base), path + ".json", errors, depth + 1);
    merge(merged, node);
    if (node.contains("set")) apply(merged, node["set"]);
    return merged;
  }
  if (node.contains("set")) {
    const Json sets = node["set"];
    node.erase("set");
    apply(node, sets);
  }
  return node;
}

Vec3 vec3(const Json& value, Vec3 otherwise) {
  Vec3 v = otherwise;
  if (value.is_array())
    for (size_t i = 0; i < 3 && i < value.size(); ++i) v[int(i)] = value[i].get<float>();
  return v;
}

std::shared_ptr<const LayoutPart> compile(const Json& node, const std::string& file, const std::string& above,
                                          std::vector<std::string>* errors) {
  auto part = std::make_shared<LayoutPart>();
  part->file = file;
  part->name = node.value("name", std::string());
  const std::string path = above.empty() ? part->name : above + "/" + part->name;
  static const std::string_view known[] = {"name",     "at",         "rotate", "scale", "active", "layer",
                                           "children", "components", "use",    "set",   "show",   "//"};
  for (const auto& [key, value] : node.items()) {
    const auto& shortKeys = shorthands().keys;
    if (std::find(std::begin(known), std::end(known), key) == std::end(known) &&
        std::find(shortKeys.begin(), shortKeys.end(), key) == shortKeys.end())
      report(errors, fmt::format("{}: {}: unknown key \"{}\"", file, path, key));
  }
  try {
    if (node.contains("at")) part->at = vec3(node["at"], Vec3(0));
    if (node.contains("rotate"))
      part->euler = node["rotate"].is_number() ? Vec3(0, 0, node["rotate"].get<float>()) : vec3(node["rotate"], Vec3(0));
    if (node.contains("scale"))
      part->scale = node["scale"].is_number() ? Vec3(node["scale"].get<float>()) : vec3(node["scale"], Vec3(1));
    part->active = node.value("active", true);
    if (node.contains("layer")) part->layer = layerNumber(node["layer"].get<std::string>());

    const auto add = [&](std::string type, Json values) {
      const auto make = types().find(type);
      if (!make) return report(errors, fmt::format("{}: {}: unknown type {}", file, path, type));
      part->components.push_back({std::move(type), make, std::move(values)});
    };
    if (shorthands().expand) shorthands().expand(node, add);
    if (const auto components = node.find("components"); components != node.end())
      for (const auto& component : *components) {
        Json values = component;
        values.erase("type");
        add(nameOf(component, "type"), std::move(values));
      }
    if (const auto children = node.find("children"); children != node.end())
      for (const auto& child : *children) part->children.push_back(compile(child, file, path, errors));
  } catch (const std::exception& e) {
    report(errors, fmt::format("{}: {}: {}", file, path, e.what()));
  }
  return part;
}

// ---- building nodes

/// Fills the fields of one component. References and callbacks wait until all nodes exist.
class Reader : public FieldVisitor {
 public:
  struct Later {
    Component* component;
    std::string field;
    const Json* value;
    std::optional<Reference> reference;
    Action* action = nullptr;
  };

  Reader(const LayoutPart& part, std::vector<Later>& later, std::vector<std::string>* errors)
      : part_(part), later_(later), errors_(errors) {}

  void fill(Component& component, const Json& values) {
    component_ = &component;
    values_ = &values;
    single_ = nullptr;
    used_ = 0;
    component.Fields(*this);
    if (used_ == values.size()) return;
    for (const auto& [key, value] : values.items())
      if (key != "//" && std::find(names_.begin(), names_.end(), key) == names_.end()) fault(key, "unknown field");
    names_.clear();
  }

 protected:
  void value(std::string_view name, bool& field) override { read(name, field); }
  void value(std::string_view name, int& field) override { read(name, field); }
  void value(std::string_view name, int64_t& field) override { read(name, field); }
  void value(std::string_view name, float& field) override { read(name, field); }
  void value(std::string_view name, std::string& field) override { read(name, field); }
  void value(std::string_view name, Vec2& field) override { readVector(name, field, 2); }
  void value(std::string_view name, Vec3& field) override { readVector(name, field, 3); }
  void value(std::string_view name, Vec4& field) override { readVector(name, field, 4); }

  void value(std::string_view name, Color& field) override {
    const Json* json = find(name);
    if (!json) return;
    Vec4 c{field.r, field.g, field.b, field.a};
    if (json->is_string()) {
      const std::string& text = json->get_ref<const std::string&>();
      if ((text.size() != 7 && text.size() != 9) || text[0] != '#' ||
          text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
        return fault(name, "no colour: " + text);
      for (size_t i = 0; i * 2 + 1 < text.size(); ++i)
        c[int(i)] = float(std::stoi(text.substr(i * 2 + 1, 2), nullptr, 16)) / 255;
      if (text.size() == 7) c.w = 1;
    } else {
      for (size_t i = 0; i < 4 && i < json->size(); ++i) c[int(i)] = (*json)[i].get<float>();
    }
    field = {c.x, c.y, c.z, c.w};
  }

  void value(std::string_view name, Curve& field) override {
    const Json* json = find(name);
    if (!json) return;
    field.points.clear();
    for (const auto& point : *json) field.points.emplace_back(point.at(0).get<float>(), point.at(1).get<float>());
  }

  void value(std::string_view name, Action& field) override {
    if (const Json* json = find(name)) later_.push_back({component_, std::string(name), json, {}, &field});
  }

  void reference(std::string_view name, Reference field) override {
    const Json* json = find(name);
    if (json)
      later_.push_back({component_, std::string(name), json, field, nullptr});
    else if (!field.optional)
      fault(name, "missing reference");
  }

  void list(std::string_view name, List field) override {
    const Json* json = find(name);
    if (!json) {
      if (field.fixed) fault(name, fmt::format("missing: {} entries wanted", field.fixed));
      return;
    }
    if (!json->is_array()) return fault(name, "a list is wanted");
    if (field.fixed && json->size() != field.fixed)
      return fault(name, fmt::format("{} entries, {} wanted", json->size(), field.fixed));
    field.resize(field.field, json->size());
    const Json* outer = single_;
    for (size_t i = 0; i < json->size(); ++i) {
      single_ = &(*json)[i];
      field.visit(field.field, i, *this, name);
    }
    single_ = outer;
  }

  void enumeration(std::string_view name, Enumeration field) override {
    const Json* json = find(name);
    if (!json) return;
    if (json->is_number_integer()) return field.set(field.field, json->get<int>());
    const auto& text = json->get_ref<const std::string&>();
    const auto at = std::find(field.names.begin(), field.names.end(), text);
    if (at == field.names.end()) return fault(name, fmt::format("{} is none of: {}", text, fmt::join(field.names, ", ")));
    field.set(field.field, int(at - field.names.begin()));
  }

 private:
  const Json* find(std::string_view name) {
    if (single_) return single_;
    const auto it = values_->find(name);
    if (it == values_->end()) return nullptr;
    ++used_;
    names_.emplace_back(name);
    return &*it;
  }
  template <class T>
  void read(std::string_view name, T& field) {
    if (const Json* json = find(name)) {
      try {
        json->get_to(field);
      } catch (const std::exception&) {
        fault(name, "wrong kind of value: " + json->dump());
      }
    }
  }
  template <class V>
  void readVector(std::string_view name, V& field, size_t size) {
    const Json* json = find(name);
    if (!json) return;
    if (!json->is_array() || json->size() != size) return fault(name, fmt::format("{} numbers wanted", size));
    for (size_t i = 0; i < size; ++i) field[int(i)] = (*json)[i].get<float>();
  }
  void fault(std::string_view field, std::string_view text) {
    report(errors_, fmt::format("{}: {}: {}: {}", part_.file, component_->node().path(), field, text));
  }

  const LayoutPart& part_;
  std::vector<Later>& later_;
  std::vector<std::string>* errors_;
  Component* component_ = nullptr;
  const Json* values_ = nullptr;
  const Json* single_ = nullptr;  // the entry while a list is read
  size_t used_ = 0;
  std::vector<std::string> names_;
};

class OneAction : public ActionList {
 public:
  explicit OneAction(std::string_view name) : name_(name) {}
  void add(std::string_view name, Action call) override {
    if (name == name_) found = std::move(call);
  }
  Action found;

 private:
  std::string_view name_;
};

/// "Type.Operation" of the node or the nearest one above that has the type.
Action findAction(Component& from, const std::string& text) {
  const auto dot = text.find('.');
  const auto make = types().find(text.substr(0, dot));
  if (dot == text.npos || !make) return {};
  const auto wanted = make();  // only to learn its type
  const auto& type = typeid(*wanted);
  for (Node* node = &from.node(); node; node = node->parent())
    for (auto& component : node->components()) {
      const Component& c = *component;
      if (typeid(c) != type) continue;
      OneAction one(std::string_view(text).substr(dot + 1));
      component->Actions(one);
      if (!one.found) return {};
      return [target = Ref<Component>(component.get()), call = std::move(one.found)] {
        if (target) call();
      };
    }
  return {};
}

Node& build(const std::shared_ptr<const LayoutPart>& part, Node* parent, std::vector<Reader::Later>& later,
            std::vector<std::string>* errors) {
  Node& node = Node::create(part->name, parent);
  node.origin = part;
  node.setPosition(part->at);
  if (part->euler != Vec3(0)) node.setEuler(part->euler);
  node.setScale(part->scale);
  if (part->layer >= 0) node.setLayer(part->layer);
  node.setActive(part->active);
  for (const auto& component : part->components) {
    Component& made = node.adopt(component.make());
    Reader(*part, later, errors).fill(made, component.values);
  }
  for (const auto& child : part->children) build(child, &node, later, errors);
  return node;
}

}  // namespace

void setShorthands(std::vector<std::string> keys, Shorthands expand) { shorthands() = {std::move(keys), std::move(expand)}; }

std::shared_ptr<const LayoutPart> readLayout(std::string_view path, std::vector<std::string>* errors, bool withSamples) {
  if (!errors && !withSamples)
    if (const auto known = parsed().find(path); known != parsed().end()) return known->second;
  auto json = readJson(path, errors);
  if (!json) return nullptr;
  const std::string file = std::string(path) + ".json";
  const Json samples = withSamples && json->contains("show") ? (*json)["show"] : Json();
  json->erase("show");
  Json whole = expand(std::move(*json), file, errors);
  if (samples.is_object()) {
    for (const auto& [child, values] : samples.items())
      if (Json* at = childAt(whole, child)) merge(*at, expand(values, file, errors));
  }
  auto part = compile(whole, file, "", errors);
  if (!errors && !withSamples) parsed().emplace(path, part);
  return part;
}

std::shared_ptr<const LayoutPart> readLayoutText(std::string_view text, std::string file, std::vector<std::string>* errors) {
  try {
    return compile(expand(Json::parse(text, nullptr, true, true), file, errors), file, "", errors);
  } catch (const std::exception& e) {
    report(errors, file + ": " + e.what());
    return nullptr;
  }
}

Node& buildLayout(const std::shared_ptr<const LayoutPart>& part, Node* parent, std::vector<std::string>* errors) {
  auto& runner = SceneRunner::instance();
  std::vector<Reader::Later> later;
  ++runner.assembling;
  Node* root = nullptr;
  try {
    root = &build(part, parent, later, errors);
  } catch (...) {
    --runner.assembling;
    throw;
  }
  --runner.assembling;
  for (auto& wait : later) {
    const auto fault = [&](std::string_view text) {
      report(errors, fmt::format("{}: {}: {}: {}", part->file, wait.component->node().path(), wait.field, text));
    };
    if (!wait.value->is_string()) {
      fault("a path is wanted");
      continue;
    }
    const auto& text = wait.value->get_ref<const std::string&>();
    if (wait.reference) {
      Node* at = wait.component->node().find(text);
      if (!wait.reference->set(wait.reference->field, at))
        fault(at ? "nothing of its type at " + text : "no node " + text);
    } else {
      *wait.action = findAction(*wait.component, text);
      if (!*wait.action) fault("no operation " + text);
    }
  }
  return *root;
}

void forgetLayouts() { parsed().clear(); }
