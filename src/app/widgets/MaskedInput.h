#pragma once

#include "platform/ui/Ui.h"

// Shows in a field what the server will make of the typed text, so that the player knows before he sends it. To be
// called when the field has changed; the caret stays where it is.
void ShowAsSent(TextInput& input, int most_letters);

// The same for a text that is sent without the blanks at its ends.
void ShowTrimmedAsSent(TextInput& input, int most_letters);
