#pragma once

/// Registers the event centre, the hampers and the festivals: their classes, dialogs, modules and menu links.
void addEventTypes();
