#pragma once

#include "app/panels/UIGameBehavier.h"

class UIOrderBoard : public UIGameBehavier {};
