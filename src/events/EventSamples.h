#pragma once

/// The event centre, hampers and festivals as they are in the pictures: for looking at them without a server,
/// and for scripts that say `open`.
void addEventSamples();
