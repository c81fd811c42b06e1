#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "core/values/Var.h"
#include "proto/activities.fwd.h"

/// The midsummer festival: the player earns flowers in matches, and exchanges them for prizes. All prizes of
/// a group complete a wreath, which contains another prize.
class MidsummerModule : public BusinessModule {
 public:
  static constexpr int kActivity = Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0;
  MidsummerModule();

  void Create(const Args& args) override;
  void Show(const Arg& arg) override;
  /// Returns whether the festival is running and its cue is downloaded.
  bool CanShowFestival() const;

 private:
  void GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer);
  void UpdateActivityContentResponse(const std::shared_ptr<const CCHandleActivityContentResponse>& answer);
  void ResponseGetActivityExchange(const std::shared_ptr<const CCHandleActivityExchangeResponse>& answer);
};
