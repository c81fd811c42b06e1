#pragma once
#include <google/protobuf/message.h>

#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <typeindex>

/// Inside a struct: these fields are saved with the account, under the struct's name. Numbers, texts, lists,
/// maps, messages of the schema and other structs with `SAVED` can be. Without it the struct is forgotten
/// when the house closes.
///   struct WheelState {
///     int turns = 0;
///     std::vector<CCItem> won;
///     SAVED(WheelState, turns, won)
///   };
#define SAVED(Type, ...)                                          \
  [[maybe_unused]] static constexpr const char* kSavedAs = #Type; \
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Type, __VA_ARGS__)

/// Messages of the schema as readable text.
nlohmann::json JsonOf(const google::protobuf::Message& message);
void ReadJson(const nlohmann::json& from, google::protobuf::Message& message);
template <class M>
struct nlohmann::adl_serializer<M, std::enable_if_t<std::is_base_of_v<google::protobuf::Message, M>>> {
  static void to_json(json& to, const M& message) { to = JsonOf(message); }
  static void from_json(const json& from, M& message) { ReadJson(from, message); }
};

/// One value of each type, made when it is first asked for.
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

  /// What no feature has asked for since the start stays as it was.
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
