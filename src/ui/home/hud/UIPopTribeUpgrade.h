#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPopTribeUpgrade : public UIGameBehavier {};
