#pragma once

#include "app/panels/UIGameBehavier.h"

class UIHero : public UIGameBehavier {};
