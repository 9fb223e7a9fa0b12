#include "model/buildings/GoodsInst.h"

#include <unordered_map>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"

namespace {

// The entry of a building in the shop's catalogue.
GoodsData GoodsOfBuilding(const ProductData& product) {
  GoodsData goods;
  goods.ID = goods.TheID = product.ID;
  goods.Name = product.Name;
  goods.Icon = product.Icon;
  if (const BuildingData* building = DataBank().GetBuildingData(product.ID)) goods.Info = building->Info;
  goods.Nums = 1;
  goods.Type = ShopType::Building;
  goods.PriceType = product.ResourceID1;
  goods.Price = product.ResourceNum1;
  return goods;
}

// Gives a tribe the diamonds, the money, the wood or the monthly card that it has bought. Returns what the tribe got,
// or nullopt if it got nothing.
std::optional<ProductStack> Grant(TribeInst& tribe, const GoodsData& goods, DiamondEventType reason) {
  const auto stack_of = [](int product_id, int count) {
    return count > 0 ? std::optional(ProductStack{product_id, count}) : std::nullopt;
  };
  switch (ProductType(goods.TheID)) {
    case ProductType::Diamond:
      return stack_of(goods.TheID, tribe.AddDiamond(goods.Nums, reason));
    case ProductType::Money:
      return stack_of(goods.TheID, tribe.AddMoney(goods.Nums, reason));
    case ProductType::Woods:
      return stack_of(goods.TheID, tribe.AddWoods(goods.Nums, reason));
    case ProductType::DiamondCard: {
      const auto diamonds = stack_of(CommonManager::DiamondProductID, tribe.AddDiamond(goods.Nums, reason));
      return diamonds && tribe.AddDiamondCard(goods.Days) ? diamonds : std::nullopt;
    }
    default:
      return std::nullopt;
  }
}

}  // namespace

// Finds an entry of the shop's catalogue. Buildings are not in the table of goods, so their entries are created here.
const GoodsData* GoodsInfo::GetGoodsData(int goods_id) {
  for (const auto& [type, list] : DataBank().GoodsDB) {
    const auto goods = std::ranges::find(list, goods_id, &GoodsData::ID);
    if (goods != list.end()) return &*goods;
  }
  const ProductData* product = DataBank().ProductDB.Find(goods_id);
  if (!product || product->MyType() != ProductType::Building || product->ResourceNum1 <= 0) return nullptr;
  static std::unordered_map<int, GoodsData> buildings;  // keeps the entries alive, as the function returns a pointer
  return &(buildings[goods_id] = GoodsOfBuilding(*product));
}

// Completes a purchase. Goods that cost diamonds are paid here; those for real money were paid in the app store.
bool GoodsInfo::FinishPurchaseByCode(int tribe_inst_id, std::string_view goods_code, int order_id,
                                     std::optional<ProductStack>& product) {
  product = std::nullopt;
  const GoodsData* goods = DataBank().GetGoodsDataByCode(goods_code);
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!goods || !tribe) return false;
  const bool is_paid =
      goods->PriceType == ProductType::RMB ||
      (goods->PriceType == ProductType::Diamond && tribe->UseDiamond(goods->Price, DiamondEventType::GoodsPurchase));
  return is_paid && PayGoodsToTribe(*tribe, *goods, order_id, /*save_goods_inst=*/false, product);
}

// Gives a tribe the diamonds, the money, the wood or the monthly card that it has bought. Without a real order id
// (above 1), the purchase counts as a test.
bool GoodsInfo::PayGoodsToTribe(TribeInst& tribe_inst, const GoodsData& gdata, int orderid, bool save_goods_inst,
                                std::optional<ProductStack>& product) {
  product = std::nullopt;
  if (gdata.Type == ShopType::Treasure) {  // goods of other types are not delivered here
    product =
        Grant(tribe_inst, gdata, orderid > 1 ? DiamondEventType::PurchaseGoods : DiamondEventType::PurchaseGoodsDebug);
    if (!product) return false;
    if (save_goods_inst)
      GenerateGoodsInst(gdata.ID, tribe_inst.ID, /*source_type=*/orderid > 0 ? 1 : 0, /*count=*/1, orderid);
  }
  OnPayGoodsToTribeFinish(tribe_inst, gdata, orderid);
  return true;
}

// Creates the record of a purchase, and notifies the listeners. The record is not added to the collection.
GoodsInst* GoodsInfo::GenerateGoodsInst(int proto_id, int tribe_inst_id, int source_type, int count, int order_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!tribe) return nullptr;
  GoodsInst* inst = CreateNew(proto_id, tribe_inst_id);
  inst->SourceType = source_type;
  inst->AccountID = tribe->AccountID;
  inst->Count = count;
  inst->CreateTimeOA = Clock::LocalNow().ToOA();
  inst->OrderID = order_id;
  const GoodsData* goods = GetGoodsData(proto_id);
  if (goods && goods->TheID == CommonManager::DiamondProductID) inst->Diamonds = goods->Nums;
  inst->UpdateToDB();
  return inst;
}
