#pragma once

#include "platform/ui/Ui.h"

// Replaces forbidden words and characters in the field by "?" and cuts the text to max_letters, so that the player sees
// what will be sent. Call it whenever the field has changed.
void ShowAsSent(TextInput& input, int max_letters);

// Does the same as ShowAsSent for texts that are trimmed before they are sent: also removes the blanks at both ends.
// Only a single blank at the end stays, because the player may go on typing after it.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
