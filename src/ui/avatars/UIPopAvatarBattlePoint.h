#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPopAvatarBattlePoint : public UIGameBehavier {};
