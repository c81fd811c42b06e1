#pragma once

/// Names of the business modules; each is the name of its class.
struct ModuleDef {
  static constexpr const char* FestivalModule = "FestivalModule";
  static constexpr const char* EventModule = "EventModule";
  static constexpr const char* HamperModule = "HamperModule";
  static constexpr const char* ChangeNameModule = "ChangeNameModule";
  static constexpr const char* PiggyModule = "PiggyModule";
  static constexpr const char* CreditModule = "CreditModule";
  static constexpr const char* MidsummerModule = "MidsummerModule";
  static constexpr const char* VipModule = "VipModule";
};
