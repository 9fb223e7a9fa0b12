#pragma once

// What happens if a tribe has too few goods to pay a price.
//
// Some functions only check whether something is possible, such as AvatarInst::CanUpgrade. If they are called with
// Goods, they also check whether the tribe has enough goods for the price. If they are called with GoodsAndDiamonds,
// they ignore the price. Whether the tribe has enough diamonds is only checked when it pays.
enum class PayWith : bool {
  GoodsAndDiamonds = false,  // the tribe pays diamonds instead of the missing goods
  Goods = true,              // the payment fails
};

// What a function does if the waiting time is not over yet.
enum class IfTooEarly : bool {
  Fail = false,
  PayDiamonds = true,  // the tribe pays diamonds to skip the rest of the waiting time
};
