#pragma once

/// Registers what scripts can say in a match:
///   match 8|9 ai|two     starts an offline match, as the menu does
///   play [seconds]       plays the turns of this device to the end of the match, or for so long
void addMatchCommands();
