#pragma once

#include "app/panels/UIGameBehavier.h"

class UIDoShareConfirm : public UIGameBehavier {};
