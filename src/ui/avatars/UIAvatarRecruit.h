#pragma once

#include "app/panels/UIGameBehavier.h"

class UIAvatarRecruit : public UIGameBehavier {};
