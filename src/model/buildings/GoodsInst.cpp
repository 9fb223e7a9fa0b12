#include "model/buildings/GoodsInst.h"

#include <unordered_map>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"

namespace {

// Creates the entry of a building in the shop's catalogue. The entry has the same id as the building.
GoodsData GoodsOfBuilding(const ProductData& product) {
  GoodsData goods;
  goods.ID = product.ID;
  goods.TheID = product.ID;  // what the player gets
  goods.Name = product.Name;
  goods.Icon = product.Icon;
  if (const BuildingData* building = DataBank().GetBuildingData(product.ID)) goods.Info = building->Info;
  goods.Nums = 1;
  goods.Type = ShopType::Building;
  goods.PriceType = product.ResourceID1;
  goods.Price = product.ResourceNum1;
  return goods;
}

// Gives a tribe the diamonds, the money, the wood or the monthly card that it has bought. Returns the added product and
// its amount, or nullopt if nothing was added.
std::optional<ProductStack> Deliver(TribeInst& tribe, const GoodsData& goods, DiamondEventType reason) {
  int product_id = goods.TheID;
  int added = 0;
  // TheID is a product's id. For these four products, id and type are the same number.
  switch (ProductType(goods.TheID)) {
    case ProductType::Diamond:
      added = tribe.AddDiamond(goods.Nums, reason);
      break;
    case ProductType::Money:
      added = tribe.AddMoney(goods.Nums, reason);
      break;
    case ProductType::Woods:
      added = tribe.AddWoods(goods.Nums, reason);
      break;
    case ProductType::DiamondCard:  // brings some diamonds now, and more on each day while it is valid
      product_id = CommonManager::DiamondProductID;
      added = tribe.AddDiamond(goods.Nums, reason);
      if (added > 0) tribe.AddDiamondCard(goods.Days);
      break;
    default:
      break;
  }
  if (added <= 0) return std::nullopt;
  return ProductStack{product_id, added};
}

}  // namespace

// Finds an entry of the shop's catalogue. Buildings are not in the table of goods, so their entries are created here.
const GoodsData* GoodsInfo::GetGoodsData(int goods_id) {
  for (const auto& [type, list] : DataBank().GoodsDB) {
    const auto goods = std::ranges::find(list, goods_id, &GoodsData::ID);
    if (goods != list.end()) return &*goods;
  }
  const ProductData* product = DataBank().ProductDB.Find(goods_id);
  const bool is_building = product && product->MyType() == ProductType::Building;
  const bool is_for_sale = is_building && product->ResourceNum1 > 0;  // it has a price
  if (!is_for_sale) return nullptr;
  static std::unordered_map<int, GoodsData> buildings;  // keeps the entries alive, as the function returns a pointer
  buildings[goods_id] = GoodsOfBuilding(*product);
  return &buildings[goods_id];
}

// Completes a purchase. Goods that cost diamonds are paid here; those for real money have already been paid.
// `product` is set to what the tribe has got.
bool GoodsInfo::FinishPurchaseByCode(int tribe_inst_id, std::string_view goods_code, int order_id,
                                     std::optional<ProductStack>& product) {
  product = std::nullopt;
  const GoodsData* goods = DataBank().GetGoodsDataByCode(goods_code);
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!goods || !tribe) return false;
  bool is_paid = goods->PriceType == ProductType::RMB;  // real money
  if (goods->PriceType == ProductType::Diamond) {
    is_paid = tribe->UseDiamond(goods->Price, DiamondEventType::GoodsPurchase);
  }
  if (!is_paid) return false;
  return PayGoodsToTribe(*tribe, *goods, order_id, /*save_goods_inst=*/false, product);
}

// Gives the tribe the goods that it has bought, but only goods of the type Treasure, such as diamonds.
bool GoodsInfo::PayGoodsToTribe(TribeInst& tribe_inst, const GoodsData& gdata, int orderid, bool save_goods_inst,
                                std::optional<ProductStack>& product) {
  product = std::nullopt;
  const bool is_delivered_here = gdata.Type == ShopType::Treasure;
  if (is_delivered_here) {
    const bool has_real_order = orderid > 1;
    product = Deliver(tribe_inst, gdata,
                      has_real_order ? DiamondEventType::PurchaseGoods : DiamondEventType::PurchaseGoodsDebug);
    if (!product) return false;
    if (save_goods_inst) {
      constexpr int WithOrder = 1, WithoutOrder = 0;  // values of GoodsInst::SourceType
      const int source_type = orderid > 0 ? WithOrder : WithoutOrder;
      GenerateGoodsInst(gdata.ID, tribe_inst.ID, source_type, /*count=*/1, orderid);
    }
  }
  OnPayGoodsToTribeFinish(tribe_inst, gdata, orderid);
  return true;
}

// Creates the record of a purchase. Never called, because no caller of PayGoodsToTribe sets `save_goods_inst`.
GoodsInst* GoodsInfo::GenerateGoodsInst(int proto_id, int tribe_inst_id, int source_type, int count, int order_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!tribe) return nullptr;
  GoodsInst* purchase = CreateNew(proto_id, tribe_inst_id);
  purchase->SourceType = source_type;
  purchase->AccountID = tribe->AccountID;
  purchase->Count = count;
  purchase->CreateTimeOA = Clock::LocalNow().ToOA();
  purchase->OrderID = order_id;
  const GoodsData* goods = GetGoodsData(proto_id);
  if (goods && goods->TheID == CommonManager::DiamondProductID) purchase->Diamonds = goods->Nums;
  purchase->UpdateToDB();  // raises OnDataInstUpdate
  return purchase;
}
