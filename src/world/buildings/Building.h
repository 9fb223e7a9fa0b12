#pragma once

#include "scene/GameBehaviour.h"

// A building as it stands on the strip.
class Building : public GameBehaviour {};
