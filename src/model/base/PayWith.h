#pragma once

// What happens if a tribe has too few goods to pay a price.
enum class PayWith : bool {
  GoodsAndDiamonds = false,  // the tribe pays diamonds instead of the missing goods
  Goods = true,              // the payment fails
};

// What a function does if the waiting time is not over yet.
enum class IfTooEarly : bool {
  Fail = false,
  PayDiamonds = true,  // the tribe pays diamonds to skip the rest of the waiting time
};
