#pragma once

#include "platform/ui/Ui.h"

// Replaces forbidden words and characters in the field by "?" and cuts the text to max_letters, so that the player sees
// what will be sent. Call it whenever the field has changed.
void ShowAsSent(TextInput& input, int max_letters);

// For texts that are sent without blanks at the start and at the end. Like ShowAsSent, replaces forbidden words and
// characters by "?" and cuts the text, but also removes these blanks. If the text ends with blanks, one of them stays,
// because the player may go on typing after it.
void ShowTrimmedAsSent(TextInput& input, int max_letters);
