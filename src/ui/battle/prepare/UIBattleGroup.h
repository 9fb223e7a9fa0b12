#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBattleGroup : public UIGameBehavier {};
