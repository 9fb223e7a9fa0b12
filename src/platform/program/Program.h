#pragma once

#include <string_view>

#include "platform/program/Options.h"

// Runs a game from start to end. Returns the exit status: 1 if a script has failed or the installation is damaged,
// otherwise 0.
int RunProgram(std::string_view title, std::string_view first_scene, const Options& options);
