#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class AvatarInst;
class OrderInfo;
struct OrderData;

ENUM(OrderType, None = 0, HelpMe = 1, Warrior = 2)
ENUM(OrderState, None = 0, Finished = 2, Rejected = 3)

// An order: one of the tribe's warriors, or another player, asks the tribe for goods and pays for them.
class OrderInst : public RecordOf<OrderInst, OrderInfo, RecordKind::OrderInst> {
 public:
  // Dates are stored as the number of days since 30 December 1899. ToDate converts them.
  double CreateTimeOA = 0;
  double RejectTimeOA = 0;  // when the order was finished or rejected
  std::vector<int> ProductIDs;
  std::vector<int> ProductNums;
  std::optional<std::vector<int>> RewardIDs;
  std::optional<std::vector<int>> RewardNums;
  // Id of the avatar that has placed the order. If the type of the order is HelpMe, id of the ShareInst in which
  // another player asks for help.
  int OrderFromID = 0;
  bool Achieved = false;  // the tribe has all products that the order asks for
  std::string OrderFromName;
  int OrderFromSex = -1;
  std::string Info;

  static inline Event<OrderInst&> OnOrderInstFinish;

  const OrderData* MyData() const;
  OrderType MyType() const { return OrderType(Type); }
  OrderState MyStatus() const { return OrderState(State); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime RejectTime() const { return ToDate(RejectTimeOA); }
  ProductStacks Products() const;
  std::optional<ProductStacks> Rewards() const;
  AvatarInst* MyAvatarInst() const;

  float RemainDeleteTime() const;  // seconds until a rejected order can be removed for free
  void SetRemainDeleteTime(float seconds);
  bool ChangeStatus(OrderState new_state);
  // Completes the order and sets `reward_list` to its rewards. Returns false if the order cannot be completed.
  bool FinishOrder(std::optional<ProductStacks>& reward_list);
  bool DeleteOrder(bool use_diamonds);

 private:
  // The row that MyData has found, and returns from then on.
  mutable const OrderData* m_row = nullptr;
};

class OrderInfo : public BaseInfo<OrderInst> {
 public:
  static OrderInst* GenerateOrderInst(OrderType otype, int tribe_inst_id, int order_from_id, int proto_id,
                                      const ProductStacks& product_list, const ProductStacks& reward_list);
  static ProductStack GetRandomProduct(const OrderInst& inst, const ProductStacks& product_list);
};
