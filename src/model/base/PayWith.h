#pragma once

// What a tribe may pay a price with.
//
// Questions such as AvatarInst::CanUpgrade take it, too: with Goods, they also check that the tribe owns the price.
// With GoodsAndDiamonds they ignore the price, since diamonds can make up for all that is missing.
enum class PayWith : bool {
  GoodsAndDiamonds = false,  // diamonds make up for missing goods
  Goods = true,              // the payment fails if goods are missing
};

// What happens when an action is asked for before its waiting time is over.
enum class IfTooEarly : bool {
  Fail = false,
  PayDiamonds = true,  // for the rest of the time
};
