#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBuildingInfo : public UIGameBehavier {};
