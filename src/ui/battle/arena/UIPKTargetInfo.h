#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPKTargetInfo : public UIGameBehavier {};
