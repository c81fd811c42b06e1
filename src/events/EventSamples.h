#pragma once

/// Registers sample data for the event centre, the hampers and the festivals. With it, the script command
/// `open` shows their screens without a server.
void addEventSamples();
