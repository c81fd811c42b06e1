#pragma once

/// Registers the event centre, the hampers and the festivals: their classes, dialogs, modules, and the
/// screens that a `MenuLink` can open.
void addEventTypes();
