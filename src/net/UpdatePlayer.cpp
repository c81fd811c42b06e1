/*
 * Logs a warning only when the status equals the error value; other statuses pass without a
 * message.
 */
#include "net/UpdatePlayer.h"

#include "core/log/Debuger.h"
#include "core/values/Var.h"
#include "proto/shared.h"

bool IsError(const CCStatus& status) {
  const bool isError = status.status() == Var::STATUS_ERROR;
  if (isError) Debuger::LogWarning("NetMgr", "the server refuses: {}", status.error_reason());
  return isError;
}
