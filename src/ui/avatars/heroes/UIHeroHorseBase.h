#pragma once

#include "app/panels/UIGameBehavier.h"

class UIHeroHorseBase : public UIGameBehavier {};
