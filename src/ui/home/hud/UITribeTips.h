#pragma once

#include "app/panels/UIGameBehavier.h"

class UITribeTips : public UIGameBehavier {};
