#pragma once

#include "app/panels/UIGameBehavier.h"

class UIProductInfo : public UIGameBehavier {};
