#pragma once

/// How `--show` and a script's `open` fill the dialogs of this folder.
void addSocialSamples();
