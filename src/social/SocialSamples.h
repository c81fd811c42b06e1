#pragma once

/// Registers the sample data that `--show` and a script's `open` put into the dialogs of this folder.
void addSocialSamples();
