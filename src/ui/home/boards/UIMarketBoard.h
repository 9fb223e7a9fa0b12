#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMarketBoard : public UIGameBehavier {};
