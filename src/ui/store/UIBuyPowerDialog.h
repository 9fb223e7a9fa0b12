#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBuyPowerDialog : public UIGameBehavier {};
