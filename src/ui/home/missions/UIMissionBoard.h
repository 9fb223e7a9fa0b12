#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMissionBoard : public UIGameBehavier {};
