#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBuildingPopMenu : public UIGameBehavier {};
