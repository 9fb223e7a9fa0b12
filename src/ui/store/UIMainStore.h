#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMainStore : public UIGameBehavier {};
