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

// A request for goods that reaches the tribe, from one of its warriors or from another player's share.
class OrderInst : public RecordOf<OrderInst, OrderInfo, RecordKind::OrderInst> {
 public:
  double CreateTimeOA = 0;
  double RejectTimeOA = 0;  // finished or rejected
  std::vector<int> ProductIDs;
  std::vector<int> ProductNums;
  std::optional<std::vector<int>> RewardIDs;
  std::optional<std::vector<int>> RewardNums;
  int OrderFromID = 0;    // the warrior or the share
  bool Achieved = false;  // the tribe holds every product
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

  float RemainDeleteTime() const;  // seconds until a rejected order may go for free
  void SetRemainDeleteTime(float seconds);
  bool ChangeStatus(OrderState new_state);
  bool FinishOrder(std::optional<ProductStacks>& reward_list);
  bool DeleteOrder(bool use_diamonds);

 private:
  mutable const OrderData* m_retdata = nullptr;  // kept, as the warrior who asked may evolve into another kind
};

class OrderInfo : public BaseInfo<OrderInst> {
 public:
  static OrderInst* GenerateOrderInst(OrderType otype, int tribe_inst_id, int order_from_id, int proto_id,
                                      const ProductStacks& product_list, const ProductStacks& reward_list);
  static ProductStack GetRandomProduct(const OrderInst& inst, const ProductStacks& product_list);
};
