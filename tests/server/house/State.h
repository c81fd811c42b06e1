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
/// without it is lost when the server closes.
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
    auto& kept = kept_[typeid(T)];
    if (!kept) {
      auto made = std::make_unique<Kept<T>>();
      if constexpr (requires { T::kSavedAs; }) {
        for (const auto& [type, other] : kept_)
          if (other && other->Name() == std::string_view(T::kSavedAs))
            throw std::logic_error(std::string("two states are saved as ") + T::kSavedAs);
        if (const auto old = saved_.find(T::kSavedAs); old != saved_.end())
          made->value = old->template get<T>();
      }
      kept = std::move(made);
    }
    return static_cast<Kept<T>&>(*kept).value;
  }

  /// Data that no feature has requested since the start is saved unchanged.
  nlohmann::json Save() const {
    auto all = saved_;
    for (const auto& [type, kept] : kept_)
      if (*kept->Name()) all[kept->Name()] = kept->Save();
    return all;
  }
  void Load(nlohmann::json saved) {
    kept_.clear();
    saved_ = std::move(saved);
  }

 private:
  struct Any {
    virtual ~Any() = default;
    virtual const char* Name() const = 0;
    virtual nlohmann::json Save() const = 0;
  };
  template <class T>
  struct Kept : Any {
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

  std::map<std::type_index, std::unique_ptr<Any>> kept_;
  nlohmann::json saved_ = nlohmann::json::object();
};
