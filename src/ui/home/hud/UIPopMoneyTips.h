#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPopMoneyTips : public UIGameBehavier {};
