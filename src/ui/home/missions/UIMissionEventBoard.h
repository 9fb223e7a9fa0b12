#pragma once

#include "app/panels/UIGameBehavier.h"

class UIMissionEventBoard : public UIGameBehavier {};
