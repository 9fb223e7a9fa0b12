#pragma once

#include "app/panels/UIGameBehavier.h"

class UIGetReward : public UIGameBehavier {};
