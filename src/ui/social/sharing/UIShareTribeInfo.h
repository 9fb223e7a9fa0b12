#pragma once

#include "app/panels/UIGameBehavier.h"

class UIShareTribeInfo : public UIGameBehavier {};
