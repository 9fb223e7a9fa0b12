#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPKBattleInfo : public UIGameBehavier {};
