#include "platform/storage/Preferences.h"
