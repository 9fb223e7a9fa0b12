#pragma once

#include "app/panels/UIGameBehavier.h"

class UIHelpMeBoard : public UIGameBehavier {};
