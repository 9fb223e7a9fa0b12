#pragma once

#include "app/panels/UIGameBehavier.h"

class UITribeCheckIn : public UIGameBehavier {};
