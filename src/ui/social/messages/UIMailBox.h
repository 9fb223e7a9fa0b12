#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMailBox : public UIGameBehavier {};
