#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBuildingMove : public UIGameBehavier {};
