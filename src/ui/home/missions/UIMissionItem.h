#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMissionItem : public UIGameBehavier {};
