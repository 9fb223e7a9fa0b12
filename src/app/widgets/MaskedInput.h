#pragma once

#include "platform/ui/Ui.h"

// Before a text is sent, forbidden words and signs are masked and it is cut to a length. This shows the player the
// result while he types. Call it whenever the field has changed. The caret stays where it is.
void ShowAsSent(TextInput& input, int max_letters);

// The same for texts that are also sent without blanks at both ends.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
