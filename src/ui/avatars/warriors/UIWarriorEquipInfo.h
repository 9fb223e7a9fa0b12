#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarriorEquipInfo : public UIGameBehavier {};
