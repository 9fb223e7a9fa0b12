/*
 * Puts a bubble with an icon and a count over a building that has a product in stock, and hands
 * that stock to the tribe on a tap. Create connects the bubble to events that lead to Refresh,
 * which reads the count from the building's record again and ends the bubble at zero. OnClick and
 * Gather then work with m_cur_count, the result of the last Refresh.
 */
#include "world/production/BuildingProductItem.h"

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"

COMPONENT(BuildingProductItem)

BuildingProductItem* UIManager::ShowGatherProductItem(GameBehaviour& target, int product_id) {
  constexpr float OverBuilding = 180, InFront = -60;
  BuildingProductItem* bubble = Add<BuildingProductItem>({.Parent = &target.Object()}, target, product_id);
  if (!bubble) return nullptr;
  // On a building, the bubble sits at half the body's width and at a fixed height: a body of 300
  // by 200 gives (150, 180, -60). Another object of that size gives (0, 200, -60).
  bubble->Object().Position =
      target.IsBuilding() ? Vec3{target.BodyRect.x / 2, OverBuilding, InFront} : Vec3{0, target.BodyRect.y, InFront};
  return bubble;
}

// Shows the product's icon, and how much of the product the building has in stock.
void BuildingProductItem::Create(GameBehaviour& owner, int product_id) {
  OwnerBuilding = dynamic_cast<Building*>(&owner);
  m_product_id = product_id;
  Object().SetName(FormatText("BtnProduct_{0}_{1}", owner.InstID, product_id));
  if (MyData()) UIPriceItem::ShowIcon(UISpriteIcon, *MyData());
  // Has to be stored before the first Refresh, which may change the sprite to this name plus
  // "Full". Reading the name from the sprite later would append "Full" twice.
  if (UISpriteBG) m_org_bg_name = UISpriteBG->SpriteName();
  Listen(BuildingInfo::OnBuildingStorageUpdate, &BuildingProductItem::OnBuildingChange);
  Listen(BuildingInfo::OnBuildingUpgrade, &BuildingProductItem::OnBuildingChange);
  Listen(BuildingMessages::OnCreateNewBuildingData, &BuildingProductItem::OnBuildingChange);
  Listen(BuildingMessages::OnGatherBuildingStorageData, &BuildingProductItem::Refresh);
  Refresh();
}

void BuildingProductItem::Start() { OnBuildingProductItemCreate(*this); }

const ProductData* BuildingProductItem::MyData() const { return DataBank().GetProductData(m_product_id); }

void BuildingProductItem::OnBuildingChange(BuildingInst& building) {
  if (building.ProtoID == CommonManager::StoreProtoID) Refresh();
}

// Updates the number and the colour of the bubble. Destroys the bubble if the stock is empty.
void BuildingProductItem::Refresh() {
  m_cur_count = OwnerBuilding && OwnerBuilding->MyInst ? OwnerBuilding->MyInst->GetStorageByProductID(m_product_id) : 0;
  if (m_cur_count <= 0) return Object().Destroy();
  SetText(UILabelNums, m_cur_count);
  SetSprite(UISpriteBG, IsStoreFull() ? m_org_bg_name + "Full" : m_org_bg_name);
}

// Needs an owner, which Refresh ensures by returning early at a count of 0. Without a tribe, money
// and woods are not full. A product without a table row, or of a type other than these two, counts
// as full at once.
bool BuildingProductItem::IsStoreFull() const {
  const TribeInst* tribe = OwnerBuilding->MyTribe();
  if (m_product_id == CommonManager::MoneyProductID) return tribe && tribe->Money() >= TribeInst::MaxMoney;
  if (m_product_id == CommonManager::WoodsProductID) return tribe && tribe->Woods() >= TribeInst::MaxWoods;
  return !MyData() || (MyData()->MyType() != ProductType::Money && MyData()->MyType() != ProductType::Woods);
}

void BuildingProductItem::OnClick() {
  Common::PlaySound(m_product_id == CommonManager::MoneyProductID ? AudioClipGatherMoney : AudioClipGatherWoods);
  // A running request blocks further taps, so the same stock is not requested twice.
  if (m_gather_request || m_cur_count <= 0 || !OwnerBuilding) return;
  if (OwnerBuilding->ProtoID == CommonManager::GodHallProtoID) {
    return UIManager::ShowBossIdolProduct(*OwnerBuilding, m_product_id);
  }
  if (CanSend()) Gather(*OwnerBuilding);
}

// Shows how much the building has in stock, and moves as much of it to the tribe's stock as there is room for.
void BuildingProductItem::Gather(Building& building) {
  constexpr int WholeStock = 0;
  constexpr float BelowTheRoof = 100, BesideTheName = 150;
  if (HomeManager::Instance) {
    const Vec3 text_place{building.BodyRect.x / 2 + BesideTheName, building.BodyRect.y - BelowTheRoof, 0};
    if (MyData()) HomeManager::ShowGain(building.Object(), text_place, MyData()->Name, m_cur_count);
    HomeManager::Instance->ShowFloatUpResources(m_product_id, building.CurWorldPos());
  }
  // Changes the local record first. If nothing could be moved, no request is sent, and the next
  // tap can try again.
  const int moved_count = building.MyInst->GatherStorageToTribe(m_product_id, WholeStock);
  if (moved_count > 0) {
    m_gather_request = BuildingMessages::SubmitGatherStorage2Tribe(building.InstID, {{m_product_id, WholeStock}});
  }
}
