/*
 * Contains only SoundPlayer's COMPONENT line, because Play is defined in the header.
 */
#include "platform/ui/widgets/SoundPlayer.h"

COMPONENT(SoundPlayer)
