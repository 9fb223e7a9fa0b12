#pragma once

#include "app/panels/UIGameBehavier.h"

class UIShareList : public UIGameBehavier {};
