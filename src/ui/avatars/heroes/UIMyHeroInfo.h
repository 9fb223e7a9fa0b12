#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMyHeroInfo : public UIGameBehavier {};
