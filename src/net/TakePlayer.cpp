/*
 * Compares an answer's status with the one error value, so any other status counts as success.
 */
#include "net/TakePlayer.h"

#include "core/log/Debuger.h"
#include "core/values/Var.h"
#include "proto/shared.h"

bool IsError(const CCStatus& status) {
  const bool error = status.status() == Var::STATUS_ERROR;
  if (error) Debuger::LogWarning("NetMgr", "the server refuses: {}", status.error_reason());
  return error;
}
