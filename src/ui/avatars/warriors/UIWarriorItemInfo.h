#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarriorItemInfo : public UIGameBehavier {};
