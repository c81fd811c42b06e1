/*
 * Turns a parsed layout part into live nodes and components in two passes. The first walks the
 * part tree depth-first, creates the nodes and lets every component show its fields to a visitor
 * that fills them from the JSON values; references and callbacks are only noted. The second pass
 * resolves these notes by path or by "Type.Operation". A faulty field is reported and the build
 * goes on. A non-null `errors` also means that the layout is checked on its own, which excuses
 * targets outside of it.
 */
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/LayoutFaults.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/scene/SceneRunner.h"

void reportLayoutFault(std::vector<std::string>* errors, std::string text) {
  if (errors)
    errors->push_back(std::move(text));
  else
    logLine(LogLevel::Warning, "layout", text);
}

namespace {

/// Sets the fields of a component from the layout's values. References and callbacks are added to `deferred`,
/// because they can only be set when all nodes exist.
class FieldReader : public FieldVisitor {
 public:
  // Either `reference` or `action` is set, never both. The pointers lead into the component and
  // into the layout part's values, so both must stay in place until `buildLayout` has resolved the
  // entry. `name` is a view, so `Fields` has to pass text that lives as long.
  struct DeferredField {
    Component* component;
    std::string_view name;
    const Json* value;
    std::optional<Reference> reference;
    Action* action = nullptr;
  };

  FieldReader(const LayoutPart& part, std::vector<DeferredField>& deferred, std::vector<std::string>* errors)
      : part_(part), deferred_(deferred), errors_(errors) {}

  void fill(Component& component, const Json& values);

 protected:
  void value(std::string_view name, bool& field) override { read(name, field); }
  void value(std::string_view name, int& field) override { read(name, field); }
  void value(std::string_view name, int64_t& field) override { read(name, field); }
  void value(std::string_view name, float& field) override { read(name, field); }
  void value(std::string_view name, std::string& field) override { read(name, field); }
  void value(std::string_view name, Vec2& field) override { readVector(name, field); }
  void value(std::string_view name, Vec3& field) override { readVector(name, field); }
  void value(std::string_view name, Vec4& field) override { readVector(name, field); }

  void value(std::string_view name, Color& field) override {
    readField(name, [&](const Json& json) {
      Vec4 c{0, 0, 0, 1};
      if (json.is_string()) {
        const std::string& text = json.get_ref<const std::string&>();
        // "#FF8000" gives 1, 128/255 and 0, and alpha keeps its 1; nine characters add alpha as a
        // fourth pair. The digits are checked first because `stoi` would accept pairs such as "+5"
        // or "1g".
        if ((text.size() != 7 && text.size() != 9) || text[0] != '#' ||
            text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
          throw std::runtime_error("no colour: " + text);
        for (size_t i = 0; i * 2 + 1 < text.size(); ++i)
          c[int(i)] = float(std::stoi(text.substr(i * 2 + 1, 2), nullptr, 16)) / 255;
      } else {
        if (!json.is_array() || json.size() < 3 || json.size() > 4)
          throw std::runtime_error("three or four numbers wanted");
        for (size_t i = 0; i < json.size(); ++i) c[int(i)] = json[i].get<float>();
      }
      field = {c.x, c.y, c.z, c.w};
    });
  }

  void value(std::string_view name, Curve& field) override {
    readField(name, [&](const Json& json) {
      Curve curve;
      for (const auto& point : json)
        curve.points.emplace_back(point.at(0).get<float>(), point.at(1).get<float>());
      field = std::move(curve);
    });
  }

  // The callback may name a component that this node only gets after this one, so the lookup
  // waits. A callback that the layout doesn't set is no fault and stays as it is.
  void value(std::string_view name, Action& field) override {
    if (const Json* json = find(name))
      deferred_.push_back({component_, name, json, /*reference=*/{}, &field});
  }

  void reference(std::string_view name, Reference field) override {
    if (const Json* json = find(name))
      deferred_.push_back({component_, name, json, field, /*action=*/nullptr});
    else if (!field.optional)
      fault(name, "missing reference");
  }

  void list(std::string_view name, List field) override {
    const Json* json = find(name);
    if (!json) {
      if (field.fixedLength) fault(name, fmt::format("missing: {} entries wanted", field.fixedLength));
      return;
    }
    if (!json->is_array()) return fault(name, "a list is wanted");
    if (field.fixedLength && json->size() != field.fixedLength)
      return fault(name, fmt::format("{} entries, {} wanted", json->size(), field.fixedLength));
    // Done once, before any entry is read: callbacks in entries leave their addresses in
    // `deferred_`, and a later resize could move them.
    field.resize(field.field, json->size());
    // `visit` reads each entry like a field. While `listEntry_` is set, `find` returns this entry.
    const Json* outerEntry = listEntry_;  // set when this list is itself the entry of a list
    for (size_t i = 0; i < json->size(); ++i) {
      listEntry_ = &(*json)[i];
      field.visit(field.field, i, *this, name);
    }
    // This is null again after an outermost list. Otherwise the next field would get the last
    // entry instead of looking up its own key.
    listEntry_ = outerEntry;
  }

  void enumeration(std::string_view name, Enumeration field) override {
    readField(name, [&](const Json& json) {
      const auto& text = json.get_ref<const std::string&>();
      const auto at = std::find(field.names.begin(), field.names.end(), text);
      if (at == field.names.end())
        throw std::runtime_error(fmt::format("{} is none of: {}", text, fmt::join(field.names, ", ")));
      field.set(field.field, int(at - field.names.begin()));
    });
  }

 private:
  /// Returns the value of a field, or null when the layout doesn't set it.
  const Json* find(std::string_view name) {
    // Entries aren't counted: the key of the whole list already was, and `usedCount_` is compared
    // with the number of keys.
    if (listEntry_) return listEntry_;
    const auto it = values_->find(name);
    if (it == values_->end()) return nullptr;
    ++usedCount_;
    return &*it;
  }
  /// Calls `setField` with the value of a field. What it throws is reported as a fault, and the other fields
  /// are still read.
  template <class F>
  void readField(std::string_view name, F&& setField) {
    const Json* json = find(name);
    if (!json) return;
    // The JSON library's exceptions derive from `std::exception`, so their handler has to come
    // first. It shows the value itself, e.g. "fast" where a float is wanted.
    try {
      setField(*json);
    } catch (const nlohmann::json::exception&) {
      fault(name, "wrong kind of value: " + json->dump());
    } catch (const std::exception& e) {
      fault(name, e.what());
    }
  }
  template <class T>
  void read(std::string_view name, T& field) {
    readField(name, [&](const Json& json) {
      // `get<int>()` would silently cut 2.5 down to 2. A 2.0 is rejected too, since the JSON
      // parser stores it as a float.
      if (std::is_integral_v<T> && json.is_number_float())
        throw std::runtime_error("a whole number is wanted");
      field = json.get<T>();
    });
  }
  template <class V>
  void readVector(std::string_view name, V& field) {
    readField(name, [&](const Json& json) {
      if (!json.is_array() || json.size() != size_t(V::length()))
        throw std::runtime_error(fmt::format("{} numbers wanted", V::length()));
      for (int i = 0; i < V::length(); ++i) field[i] = json[size_t(i)].get<float>();
    });
  }
  void fault(std::string_view field, std::string_view text) {
    reportLayoutFault(errors_,
                      fmt::format("{}: {}: {}: {}", part_.file, component_->node().path(), field, text));
  }

  const LayoutPart& part_;
  std::vector<DeferredField>& deferred_;
  std::vector<std::string>* errors_;
  Component* component_ = nullptr;
  const Json* values_ = nullptr;
  const Json* listEntry_ = nullptr;  // the current entry while a list is read
  size_t usedCount_ = 0;             // how many of `values_` belong to a field
};

/// Collects the names of a component's fields, to find out which names in a file are unknown.
class FieldNames : public FieldVisitor {
 public:
  std::vector<std::string> names;

 protected:
  void add(std::string_view name) { names.emplace_back(name); }
  void value(std::string_view name, bool&) override { add(name); }
  void value(std::string_view name, int&) override { add(name); }
  void value(std::string_view name, int64_t&) override { add(name); }
  void value(std::string_view name, float&) override { add(name); }
  void value(std::string_view name, std::string&) override { add(name); }
  void value(std::string_view name, Vec2&) override { add(name); }
  void value(std::string_view name, Vec3&) override { add(name); }
  void value(std::string_view name, Vec4&) override { add(name); }
  void value(std::string_view name, Color&) override { add(name); }
  void value(std::string_view name, Curve&) override { add(name); }
  void value(std::string_view name, Action&) override { add(name); }
  void reference(std::string_view name, Reference) override { add(name); }
  void list(std::string_view name, List) override { add(name); }
  void enumeration(std::string_view name, Enumeration) override { add(name); }
};

void FieldReader::fill(Component& component, const Json& values) {
  component_ = &component;
  values_ = &values;
  listEntry_ = nullptr;
  usedCount_ = 0;
  component.Fields(*this);
  // As long as each field has its own name, equal counts mean that every key belongs to a field.
  // With five keys and four hits, the second pass over `Fields` finds the key left over, which may
  // be just a comment.
  if (usedCount_ == values.size()) return;
  FieldNames known;
  component.Fields(known);
  for (const auto& [key, value] : values.items())  // the key "//" is a comment in the layout
    if (key != "//" && std::find(known.names.begin(), known.names.end(), key) == known.names.end())
      fault(key, "unknown field");
}

/// Picks one of a component's operations by its name.
class ActionFinder : public ActionList {
 public:
  explicit ActionFinder(std::string_view name) : name_(name) {}
  void add(std::string_view name, Action call) override {
    if (name == name_) found = std::move(call);
  }
  Action found;

 private:
  std::string_view name_;
};

Action actionOf(Component& component, std::string_view operation) {
  ActionFinder finder(operation);
  component.Actions(finder);
  return std::move(finder.found);
}

/// Finds the callback "Type.Operation" on the component's node, or on the nearest node above it that has the
/// type.
Action findAction(Component& from, std::string_view text) {
  // "Shop.Buy" splits into "Shop" and "Buy". Without a dot, `dot` is the length of the text, and
  // the next check returns an empty action.
  const auto dot = std::min(text.find('.'), text.size());
  const Types::Entry* type = types().entry(text.substr(0, dot));
  if (!type || dot == text.size()) return {};
  for (Node* node = &from.node(); node; node = node->parent())
    for (auto& component : node->components()) {
      if (!type->is(*component)) continue;
      Action call = actionOf(*component, text.substr(dot + 1));
      // The nearest component of the type decides. If it lacks the operation, the search doesn't
      // go on to the nodes above.
      if (!call) return {};
      // The `Ref` is tested at each call, so the callback does nothing when its component is no
      // longer there.
      return [target = Ref<Component>(component.get()), call = std::move(call)] {
        if (target) call();
      };
    }
  return {};
}

/// Returns whether a path leads out of the layout. The layout check builds each layout alone, so it can't
/// check such a path.
bool pointsOutside(const Node& from, std::string_view path) {
  if (path.starts_with('/')) return true;
  int levelsUp = 0;
  constexpr size_t kStepUpLength = 3;  // "../"
  for (; path.starts_with(".."); path.remove_prefix(std::min(kStepUpLength, path.size()))) ++levelsUp;
  const Node* node = &from;
  // If the root has no parent, "../Title" from a node directly below it stops at the root and
  // returns false, while "../../Title" runs past the root to null and returns true.
  for (; levelsUp > 0 && node; --levelsUp) node = node->parent();
  return !node;
}
/// Returns whether the type in "Type.Operation" exists and has this operation. The layout check can't find
/// the node of a callback if it is outside of the layout.
bool operationExists(std::string_view text) {
  const auto dot = std::min(text.find('.'), text.size());
  const Types::Entry* type = types().entry(text.substr(0, dot));
  // A component is made just for this question and belongs to no node, so `Actions` must not need
  // one. The action is only tested for being empty, not called.
  return type && dot < text.size() && actionOf(*type->make(), text.substr(dot + 1));
}

Node& build(const std::shared_ptr<const LayoutPart>& part, Node* parent,
            std::vector<FieldReader::DeferredField>& deferred, std::vector<std::string>* errors) {
  Node& node = Node::create(part->name, parent);
  node.layoutPart = part;
  node.setPosition(part->at);
  if (part->euler != Vec3(0)) node.setEuler(part->euler);
  node.setScale(part->scale);
  if (part->layer >= 0) node.setLayer(part->layer);
  node.setActive(part->active);
  for (const auto& componentPart : part->components) {
    // The component joins the node before its fields are read, because a fault message asks it for
    // its node's path.
    Component& component = node.adopt(componentPart.make());
    FieldReader(*part, deferred, errors).fill(component, componentPart.values);
  }
  // Children come last, so a component's fields are filled while the nodes below it don't exist
  // yet. That is why a path such as "Panel/Title" can't be resolved in `fill`.
  for (const auto& child : part->children) build(child, &node, deferred, errors);
  return node;
}

}  // namespace

Node& buildLayout(const std::shared_ptr<const LayoutPart>& part, Node* parent,
                  std::vector<std::string>* errors) {
  auto& runner = SceneRunner::instance();
  // This must refer to the live list: the new root is expected at its end, which is how it is
  // found again below, on failure as well as on success.
  const auto& siblings = parent ? parent->children() : scenes().roots();
  const size_t oldCount = siblings.size();
  std::vector<FieldReader::DeferredField> deferred;
  // A counter rather than a flag, so that a layout built while another is being built doesn't end
  // the outer build. Both ways out of the `try` have to lower it.
  ++runner.buildDepth;
  try {
    build(part, parent, deferred, errors);
  } catch (...) {
    --runner.buildDepth;
    // The exception may have come before the root existed. Without the size check, `destroy` would
    // then hit an older sibling.
    if (siblings.size() > oldCount) siblings.back()->destroy();
    throw;
  }
  --runner.buildDepth;
  const bool isLayoutCheck = errors != nullptr;
  for (auto& field : deferred) {
    Node& from = field.component->node();
    const auto fault = [&](const std::string& text) {
      reportLayoutFault(errors, fmt::format("{}: {}: {}: {}", part->file, from.path(), field.name, text));
    };
    if (!field.value->is_string()) {
      fault("a path is wanted");
      continue;
    }
    const auto& text = field.value->get_ref<const std::string&>();
    if (field.reference) {
      Node* target = from.find(text);
      const bool isSet = field.reference->set(field.reference->field, target);
      const bool cannotCheck = isLayoutCheck && !target && pointsOutside(from, text);
      if (!isSet && !cannotCheck) fault(target ? "nothing of its type at " + text : "no node " + text);
    } else {
      *field.action = findAction(*field.component, text);
      if (*field.action) continue;
      // The component may sit above the layout's root, so a check is content if the type has the
      // operation. In a normal build the same text is a fault.
      const bool cannotCheck = isLayoutCheck && operationExists(text);
      if (!cannotCheck) fault("no operation " + text);
    }
  }
  return *siblings.back();
}
