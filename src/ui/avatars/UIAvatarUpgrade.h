#pragma once

#include "app/panels/UIGameBehavier.h"

class UIAvatarUpgrade : public UIGameBehavier {};
