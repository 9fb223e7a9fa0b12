#pragma once

#include "app/panels/UIGameBehavier.h"

class UIPopPurchaseCompleted : public UIGameBehavier {};
