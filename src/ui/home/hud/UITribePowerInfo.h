#pragma once

#include "app/panels/UIGameBehavier.h"

class UITribePowerInfo : public UIGameBehavier {};
