#pragma once

#include "app/panels/UIGameBehavier.h"

class UIFactory : public UIGameBehavier {};
