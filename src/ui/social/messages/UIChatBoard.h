#pragma once

#include "app/panels/UIGameBehavier.h"

class UIChatBoard : public UIGameBehavier {};
