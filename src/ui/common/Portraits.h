#pragma once

#include "platform/ui/Ui.h"

class TribeInst;

// Shows the portrait of an avatar or a building in a sprite, which keeps its size. Returns false if no avatar or
// building has that ID.
bool ShowPortrait(const Ref<Sprite>& sprite, int proto_id);

// Shows the portrait of a tribe's chief in a sprite. Returns false if the tribe has no chief.
bool ShowChief(const Ref<Sprite>& sprite, const TribeInst& tribe);
bool ShowChief(const Ref<Sprite>& sprite, int tribe_proto_id);
