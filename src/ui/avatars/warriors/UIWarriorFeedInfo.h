#pragma once

#include "app/panels/UIGameBehavier.h"

class UIWarriorFeedInfo : public UIGameBehavier {};
