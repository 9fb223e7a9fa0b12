#pragma once

#include "app/panels/UIGameBehavier.h"

class UISNSBoard : public UIGameBehavier {};
