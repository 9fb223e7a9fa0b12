#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMissionFirstPay : public UIGameBehavier {};
