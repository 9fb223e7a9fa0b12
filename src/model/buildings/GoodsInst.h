#pragma once

#include <optional>
#include <string_view>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class DiamondInfo;
class GachaInfo;
class GoodsInfo;
class OnlineInfo;
struct GoodsData;

// The record of one purchase in the shop. ProtoID is the id of the offer (GoodsData).
class GoodsInst : public RecordOf<GoodsInst, GoodsInfo, RecordKind::GoodsInst> {
 public:
  int SourceType = 0;  // 1 if the purchase has an OrderID, otherwise 0
  int AccountID = 0;
  int Count = 0;
  int Diamonds = 0;  // diamonds that were bought; stays 0 for a monthly card, although the card brings some
  double CreateTimeOA = 0;
  int OrderID = 0;

  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
};

// Purchases, and the catalogue of the shop.
class GoodsInfo : public BaseInfo<GoodsInst> {
 public:
  static inline Event<TribeInst&, const GoodsData&, int /*orderid*/> OnPayGoodsToTribeFinish;

  // Finds an offer of the shop by its id. Returns null if there is none.
  static const GoodsData* GetGoodsData(int goods_id);

  // Completes a purchase: takes the price if it is in diamonds, and then calls PayGoodsToTribe.
  static bool FinishPurchaseByCode(int tribe_inst_id, std::string_view goods_code, int order_id,
                                   std::optional<ProductStack>& product);
  // Gives the tribe goods of the type Treasure that it has paid for. For other types, only raises
  // OnPayGoodsToTribeFinish.
  static bool PayGoodsToTribe(TribeInst& tribe_inst, const GoodsData& gdata, int orderid, bool save_goods_inst,
                              std::optional<ProductStack>& product);
  static GoodsInst* GenerateGoodsInst(int proto_id, int tribe_inst_id, int source_type, int count, int order_id);
};

ENUM(DiamondActType, None = 0, DiamondAdd = 1, DiamondUse = 2, DNAAdd = 3, DNAUse = 4)

// Not used. The record of one payment or gain of diamonds.
class DiamondInst : public RecordOf<DiamondInst, DiamondInfo, RecordKind::DiamondInst> {
 public:
  int EventType = 0;  // a DiamondEventType
  int AccountID = 0;
  int TargetID = 0, TargetValue = 0;
  int Diamonds = 0;
  double CreateTimeOA = 0;

  DiamondActType MyType() const { return DiamondActType(Type); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
};

class DiamondInfo : public BaseInfo<DiamondInst> {};

class GachaInst : public RecordOf<GachaInst, GachaInfo, RecordKind::GachaInst> {
 public:
  int MinGrade = 0;
  int MaxGrade = 0;
  int ProductID = 0;
  int Count = 0;
};

class GachaInfo : public BaseInfo<GachaInst> {};

class OnlineInst : public RecordOf<OnlineInst, OnlineInfo, RecordKind::OnlineInst> {
 public:
  int TotalCount = 0;
  double LogTimeOA = 0;
  double OutTimeOA = 0;
  float Duration = 0;  // seconds

  DateTime LogTime() const { return ToDate(LogTimeOA); }
};

class OnlineInfo : public BaseInfo<OnlineInst> {
 public:
  static bool UpdateInst(OnlineInst&) { return false; }  // this collection stays empty
};
