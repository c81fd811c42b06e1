#pragma once

/// Event centre, hampers and festivals: their classes, dialogs, modules and doors.
void addEventTypes();
