#pragma once

#include "platform/ui/Ui.h"

class TribeInst;

// That of an avatar or of a building, by its row, at the size of the sprite. False without such a row.
bool ShowPortrait(const Ref<Sprite>& sprite, int proto_id);

// The chief's.
bool ShowChief(const Ref<Sprite>& sprite, const TribeInst& tribe);
bool ShowChief(const Ref<Sprite>& sprite, int tribe_proto_id);
