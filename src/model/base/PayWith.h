#pragma once

// What a tribe may pay a price with.
//
// Functions that check whether something is possible, such as AvatarInst::CanUpgrade, ignore the price with
// GoodsAndDiamonds: diamonds can replace everything that is missing.
enum class PayWith : bool {
  GoodsAndDiamonds = false,  // diamonds make up for missing goods
  Goods = true,              // the payment fails if goods are missing
};

// What a function does if the waiting time is not over yet.
enum class IfTooEarly : bool {
  Fail = false,
  PayDiamonds = true,  // the tribe pays diamonds to skip the rest of the waiting time
};
