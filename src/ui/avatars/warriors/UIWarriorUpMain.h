#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarriorUpMain : public UIGameBehavier {};
