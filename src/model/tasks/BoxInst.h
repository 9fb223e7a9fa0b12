#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

class BoxInfo;
class BuildingInst;
class FriendInst;
class TaskInst;
struct StoreData;
struct StoreTypeEnum;

ENUM(BoxType, None = 0, Treature = 1, Pirate = 2, PortDiscover = 5, PortCarrier = 6, PortTransport = 7,
     IslandExplorer = 8, PortMarket = 9, ThreeStar = 10, Market = 11)
ENUM(BoxState, None = 0, HelpMe = 1, Finish = 9)
ENUM(BindTargetType, None = 0, TaskInstID = 1, BuildingInstID = 2)

// Something that waits for the player on the sea map or in a market, such as a treasure, goods for sale, or pirates.
class BoxInst : public RecordOf<BoxInst, BoxInfo, RecordKind::BoxInst> {
 public:
  int BindTargetTypeValue = 0;  // whether the box belongs to a task or to a building (BindTargetType)
  // Depends on what the box stands for:
  // - pirates or other enemies: id of the table row of their tribe
  // - goods that a merchant wants: id of the ShareInst with which the player asks others for these goods, or 0
  int BindTargetID = 0;
  int Position = 0;
  int DialogID = 0;
  std::vector<int> ProductIDs;
  std::vector<int> ProductNums;
  // The next two fields are used if the box is an offer of a market in the village.
  int MoneyID = 0;     // product id of the currency in which the player pays; 0 means diamonds
  float Discount = 0;  // the price is multiplied by this number; 0 means no discount

  int BindInstID = 0;  // id of the task or building that the box belongs to
  double CreateTimeOA = 0;
  float LifeTime = 0;         // seconds; 0 means without end
  int FinishTribeInstID = 0;  // id of the tribe that has filled the box for the owner
  bool Achieved = false;
  int MyIndex = 0;  // number of the picture that shows the box; a larger load of gold has a higher number

  static inline Event<BoxInst&, bool /*is_finish*/> OnBoxInstHelpMe;
  static inline Event<FriendInst&, BoxInst&> OnFinishHelpMeBoxData;

  BoxType MyType() const { return BoxType(Type); }
  BoxState MyState() const { return BoxState(State); }
  BindTargetType MyBindType() const { return BindTargetType(BindTargetTypeValue); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  TaskInst* MyTaskInst() const;
  BuildingInst* MyBuildingInst() const;
  BaseInst* SecondParent() const override;
  TribeInst* FinishTribeInst() const;

  static ProductStack PriceOfCargo(const ProductStacks& goods);
  ProductStacks Products() const;
  // What the box costs the player (types Market, PortMarket, PortDiscover) or brings him (PortCarrier, ThreeStar).
  // Returns nullopt until the game's data is loaded.
  std::optional<ProductStacks> Prices();
  float GetTotalProductTime() const;  // how long a ship searches for this box, in seconds
  float RemainTime() const;
  void SetRemainTime(float seconds);

  bool GetRewards(PayWith pay_with);  // despite its name, only pays for the box; the server gives the goods
  bool SubmitProducts(PayWith pay_with);
  bool ChangeState(BoxState new_state);
  bool SetRootPosition(int position);
  void ChangeFinishTribe(int tribe_inst_id);
  bool CheckHelpMeBoxAvailible();
  bool DoHelpMe(bool to_world, bool use_diamond);
};

class BoxInfo : public BaseInfo<BoxInst> {
 public:
  static inline Event<BoxInst&, int /*tribe_inst_id*/> OnBoxGetRewards;
  static inline Event<BoxInst&> OnBoxInstRemove;

  static bool UpdateInst(BoxInst& inst);
  static bool RemoveInst(BoxInst& inst, bool delete_db);

  static BoxInst* GenerateBoxInst(int tribe_inst_id, BoxType btype, int target_id, BindTargetType owner_type,
                                  int owner_id, const ProductStacks& products, float discount, int currency_id);
  static std::vector<BoxInst*> GenerateBoxesByStoreData(int tribe_inst_id, StoreTypeEnum store_type, BoxType box_type,
                                                        BindTargetType bind_type, int bind_id, int max_count,
                                                        std::int64_t seed);
  static BoxInst* GenerateBoxByStoreGroupData(int tribe_inst_id, BoxType box_type, BindTargetType bind_type,
                                              int bind_id, const StoreData& cur_data, std::int64_t seed);
  static ProductStacks GetRewardByBoxInst(int tribe_inst_id, int inst_id);
};
