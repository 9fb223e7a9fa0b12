#pragma once

// What a tribe may pay a price with.
//
// Some functions that check whether something is possible, such as AvatarInst::CanUpgrade, have a parameter of this
// type, too. With Goods, they also check that the tribe can pay the price. With GoodsAndDiamonds they ignore the price,
// because diamonds can replace everything that is missing.
enum class PayWith : bool {
  GoodsAndDiamonds = false,  // diamonds make up for missing goods
  Goods = true,              // the payment fails if goods are missing
};

// Says what a function does if it is called before the waiting time of its action is over: it fails, or the tribe pays.
enum class IfTooEarly : bool {
  Fail = false,
  PayDiamonds = true,  // the tribe pays diamonds to skip the rest of the waiting time
};
