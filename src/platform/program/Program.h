#pragma once

#include <string_view>

#include "platform/program/Options.h"

// The frame of a game: opens the screen, shows the first scene, then opens all the rest, and runs until the game asks
// to quit. The answer is the status for the system: 1 when a script failed, or the installation is damaged.
int RunProgram(std::string_view title, std::string_view first_scene, const Options& options);
