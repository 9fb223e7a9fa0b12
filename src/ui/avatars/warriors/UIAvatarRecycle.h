/*
 * Declares a panel that takes all its behaviour from UIGameBehavier.
 */
#pragma once

#include "app/panels/UIGameBehavier.h"

class UIAvatarRecycle : public UIGameBehavier {};
