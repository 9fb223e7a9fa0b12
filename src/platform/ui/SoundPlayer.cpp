/*
 * Expands the COMPONENT macro for SoundPlayer, and defines no methods.
 */
#include "platform/ui/SoundPlayer.h"

COMPONENT(SoundPlayer)
