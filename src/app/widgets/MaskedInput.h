#pragma once

#include "platform/ui/Ui.h"

// Replaces forbidden words and characters in the field by "?" and cuts the text to max_letters, so that the player sees
// what will be sent. Call it whenever the field has changed.
void ShowAsSent(TextInput& input, int max_letters);

// Does the same as ShowAsSent, and also removes blanks at the start and at the end of the text. For texts that are sent
// without such blanks. If the player has typed blanks at the end, one blank stays there, because he may go on typing
// after it.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
