#pragma once

#include "app/panels/UIGameBehavier.h"

class UICombatList : public UIGameBehavier {};
