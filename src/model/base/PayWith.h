#pragma once

// What a tribe may pay a price with.
//
// Functions that check whether something is possible, such as AvatarInst::CanUpgrade, have a parameter of this type,
// too. With Goods, they also check that the tribe can pay the price. With GoodsAndDiamonds they ignore the price,
// because diamonds can replace everything that is missing.
enum class PayWith : bool {
  GoodsAndDiamonds = false,  // diamonds make up for missing goods
  Goods = true,              // the payment fails if goods are missing
};

// What happens when an action is asked for before its waiting time is over.
enum class IfTooEarly : bool {
  Fail = false,
  PayDiamonds = true,  // the tribe pays diamonds to skip the rest of the waiting time
};
