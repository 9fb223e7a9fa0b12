#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPopMainMissionAchieved : public UIGameBehavier {};
