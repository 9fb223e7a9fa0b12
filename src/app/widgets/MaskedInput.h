#pragma once

#include "platform/ui/Ui.h"

// Shows the text as it will be sent: forbidden words become "?", and long texts are cut. Call this whenever the field
// has changed.
void ShowAsSent(TextInput& input, int max_letters);

// For texts that are sent without blanks at both ends. Replaces forbidden words by "?", and cuts long texts.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
