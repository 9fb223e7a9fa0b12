#pragma once

#include "platform/ui/Ui.h"

// Masks forbidden words and characters in the field and cuts the text to max_letters, so that the player sees what will
// be sent. Call it whenever the field has changed.
void ShowAsSent(TextInput& input, int max_letters);

// Like ShowAsSent, but for texts from which the blanks at both ends are removed before they are sent.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
