#pragma once

#include <string_view>

#include "platform/ui/Ui.h"

// Shows in a field what the server will make of the typed text, so that the player knows before he sends it. To be
// called when the field has changed; the caret stays where it is.
void ShowAsSent(TextInput& input, std::string_view sent);
