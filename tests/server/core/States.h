#pragma once
#include <google/protobuf/message.h>

#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <typeindex>

/// Write this inside a struct: these fields are saved with the account, under the struct's name. They may be
/// numbers, texts, lists, maps, messages of the schema, and other structs with `SAVED`. The data of a struct
/// without `SAVED` is lost when the server closes. Don't rename such a struct or its fields: their names are
/// in the stored accounts.
///   struct WheelState {
///     int turns = 0;
///     std::vector<CCItem> won;
///     SAVED(WheelState, turns, won)
///   };
#define SAVED(Type, ...)                                          \
  [[maybe_unused]] static constexpr const char* kSavedAs = #Type; \
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Type, __VA_ARGS__)

/// Convert messages of the schema to readable JSON, and back.
nlohmann::json JsonOf(const google::protobuf::Message& message);
void ReadJson(const nlohmann::json& from, google::protobuf::Message& message);
template <class M>
struct nlohmann::adl_serializer<M, std::enable_if_t<std::is_base_of_v<google::protobuf::Message, M>>> {
  static void to_json(json& to, const M& message) { to = JsonOf(message); }
  static void from_json(const json& from, M& message) { ReadJson(from, message); }
};

/// Holds one value of each type. A value is created when it is first requested.
class States {
 public:
  template <class T>
  T& Get() {
    auto& state = states_[typeid(T)];
    if (!state) {
      auto created = std::make_unique<StateOf<T>>();
      if constexpr (requires { T::kSavedAs; }) {
        for (const auto& [type, existing] : states_)
          if (existing && existing->Name() == std::string_view(T::kSavedAs))
            throw std::logic_error(std::string("two states are saved as ") + T::kSavedAs);
        if (const auto savedValue = savedData_.find(T::kSavedAs); savedValue != savedData_.end())
          created->value = savedValue->template get<T>();
      }
      state = std::move(created);
    }
    return static_cast<StateOf<T>&>(*state).value;
  }

  /// Data that no feature has requested since the start is saved unchanged.
  nlohmann::json Save() const {
    auto all = savedData_;
    for (const auto& [type, state] : states_)
      if (*state->Name()) all[state->Name()] = state->Save();
    return all;
  }
  void Load(nlohmann::json data) {
    states_.clear();
    savedData_ = std::move(data);
  }

 private:
  struct StateBase {
    virtual ~StateBase() = default;
    virtual const char* Name() const = 0;  ///< the struct's name; empty if it isn't saved
    virtual nlohmann::json Save() const = 0;
  };
  template <class T>
  struct StateOf : StateBase {
    const char* Name() const override {
      if constexpr (requires { T::kSavedAs; }) return T::kSavedAs;
      return "";
    }
    nlohmann::json Save() const override {
      if constexpr (requires { T::kSavedAs; }) return value;
      return {};
    }
    T value;
  };

  std::map<std::type_index, std::unique_ptr<StateBase>> states_;
  nlohmann::json savedData_ = nlohmann::json::object();
};
