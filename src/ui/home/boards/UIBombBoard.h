#pragma once

#include "app/panels/UIGameBehavier.h"

class UIBombBoard : public UIGameBehavier {};
