#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBossList : public UIGameBehavier {};
