#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarehouse : public UIGameBehavier {};
