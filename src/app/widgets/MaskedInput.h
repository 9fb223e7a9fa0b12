#pragma once

#include "platform/ui/Ui.h"

// Before a text is sent, forbidden words and signs are masked, and the text is cut to max_letters. This function shows
// the result while the player types. Call it whenever the field has changed. The caret stays where it is.
void ShowAsSent(TextInput& input, int max_letters);

// Like ShowAsSent, for texts that are also sent without blanks at both ends.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
