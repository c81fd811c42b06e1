#pragma once

/// Script commands of the menu; see the README.
void addMenuCommands();
