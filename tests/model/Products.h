#pragma once

#include "model/base/CommonManager.h"

// Short names for the products that many tests count.
constexpr int Woods = CommonManager::WoodsProductID;
constexpr int Money = CommonManager::MoneyProductID;
constexpr int Star = CommonManager::StarProductID;
constexpr int Diamond = CommonManager::DiamondProductID;
