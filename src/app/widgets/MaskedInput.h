#pragma once

#include "platform/ui/Ui.h"

// Shows the text as it will be sent: forbidden words and characters become "?", and long texts are cut. Call this
// whenever the field has changed.
void ShowAsSent(TextInput& input, int max_letters);

// Does the same for texts that are sent without blanks at both ends.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
