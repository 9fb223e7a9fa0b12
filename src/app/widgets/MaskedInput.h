#pragma once

#include "platform/ui/Ui.h"

// Shows the text as it will be sent: forbidden words and characters become "?", and long texts are cut. Call this
// whenever the field has changed.
void ShowAsSent(TextInput& input, int max_letters);

// Like ShowAsSent, for texts whose leading and trailing blanks are removed before they are sent.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
