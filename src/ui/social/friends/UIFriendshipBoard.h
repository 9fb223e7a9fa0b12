#pragma once

#include "app/panels/UIGameBehavier.h"

class UIFriendshipBoard : public UIGameBehavier {};
