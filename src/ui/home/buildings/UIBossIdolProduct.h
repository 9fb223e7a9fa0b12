#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBossIdolProduct : public UIGameBehavier {};
