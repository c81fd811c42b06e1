#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "core/values/Var.h"
#include "proto/activities.fwd.h"

/// Midsummer: matches bring flowers, flowers prizes, and three prizes close a wreath.
class MidsummerModule : public BusinessModule {
 public:
  static constexpr int kActivity = Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0;
  MidsummerModule();

  void Create(const Args& args) override;
  void Show(const Arg& arg) override;
  /// It runs, and its cue can be shown.
  bool CanShowFestival() const;

 private:
  void GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer);
  void UpdateActivityContentResponse(const std::shared_ptr<const CCHandleActivityContentResponse>& answer);
  void ResponseGetActivityExchange(const std::shared_ptr<const CCHandleActivityExchangeResponse>& answer);
};
