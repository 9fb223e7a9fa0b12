#pragma once

#include "app/panels/UIGameBehavier.h"

class UIRankBoard : public UIGameBehavier {};
