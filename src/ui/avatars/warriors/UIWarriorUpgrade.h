#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarriorUpgrade : public UIGameBehavier {};
