/*
 * Logs the name as a warning and shows the player a fixed toast.
 */
#include "ui/NotYet.h"

#include <string>

#include "engine/base/Log.h"
#include "platform/Platform.h"

void NotYet(std::string_view name) {
  logLine(LogLevel::Warning, "NotYet", name);
  Platform::ToastShort("Not open yet.");
}
