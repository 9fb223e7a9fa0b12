/*
 * Holds the one compiled copy of the field templates that Ui.h declares extern.
 */
#include "platform/ui/Ui.h"

FIELD_TYPES(, UI_FIELD_TYPES)
