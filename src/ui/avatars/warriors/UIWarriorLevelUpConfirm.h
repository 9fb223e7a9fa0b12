#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarriorLevelUpConfirm : public UIGameBehavier {};
