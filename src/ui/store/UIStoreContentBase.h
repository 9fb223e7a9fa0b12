#pragma once

#include "app/panels/UIGameBehavier.h"

class UIStoreContentBase : public UIGameBehavier {};
