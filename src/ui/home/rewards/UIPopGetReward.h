#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPopGetReward : public UIGameBehavier {};
