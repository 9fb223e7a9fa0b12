/*
 * Opens, fills and closes a small bubble with the hourly income of one product. ShowPopMoneyTips
 * hands the tribe and the product to Replace, and Create then adds up the village buildings and
 * the islands separately before it writes the labels. The numbers are a snapshot: nothing here
 * updates them while the bubble is open.
 */
#include "ui/home/hud/UIPopMoneyTips.h"

#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/common/UIOnDragClose.h"
#include "world/DragController.h"

COMPONENT(UIPopMoneyTips)

namespace {

// Returns the row ID of the building that produces money or wood, or 0 for other products.
int ProducerOf(ProductType type) {
  if (type == ProductType::Money) return CommonManager::MoneyProductionProtoID;
  if (type == ProductType::Woods) return CommonManager::WoodsProductionProtoID;
  return 0;
}

int HourlyIncomeOfVillage(const TribeInst& tribe, ProductType type) {
  int income = 0;
  // For a product other than money or wood, ProducerOf returns 0, so the search runs with row ID
  // 0.
  for (const BuildingInst* each : tribe.FindBuildingInstsByProtoID(ProducerOf(type))) {
    // Buildings that are still a site add nothing. The sum saturates, so very large incomes cannot
    // wrap around to a negative number.
    if (!each->IsSite()) income = AddSaturating(income, each->CurProduceCount());
  }
  return income;
}

int HourlyIncomeOfIslands(const TribeInst& tribe, ProductType type) {
  int income = 0;
  for (const IslandInst* each : tribe.IslandInstList()) {
    if (each->ProductID == type) income = AddSaturating(income, each->GetTributeCountByHours(/*hours=*/1));
  }
  return income;
}

}  // namespace

void UIManager::ShowPopMoneyTips(SceneObject* parent, TribeInst& tribe, ProductType type) {
  UIPopMoneyTips* tips = Replace<UIPopMoneyTips>({.Parent = parent}, tribe, type);
  if (tips) tips->Object().Position = {60, -30, 0};
}
void UIManager::ClearPopMoneyTips() { Close<UIPopMoneyTips>(); }

void UIPopMoneyTips::Start() {
  Object().GetOrAdd<UIOnDragClose>();
  Listen(DragController::OnDragControlClick, [this] { Object().Destroy(); });
}

// Shows the hourly income of money or wood, from the buildings in the village and from the islands.
void UIPopMoneyTips::Create(const TribeInst& tribe, ProductType type) {
  const bool is_money_or_wood = ProducerOf(type) != 0;
  const int from_village = HourlyIncomeOfVillage(tribe, type);
  const int from_islands = HourlyIncomeOfIslands(tribe, type);
  SetText(UILabelTitle, Texts::Get(type.Name()));
  SetText(UILabelMax, is_money_or_wood ? TribeInst::MaxMoney : 0);  // the limit for wood is the same
  // For example, 300 from the village and 50 from the islands show as 350.
  SetText(UILabelProduceTotal, AddSaturating(from_village, from_islands));
  SetText(UILabelProduceHome, from_village);
  SetText(UILabelProduceIsland, from_islands);
  // Counts every island in the tribe's list, including those with another product, so it can be
  // above 0 while the islands' income is 0.
  SetText(UILabelIslandNums, tribe.IslandInstList().size());
}
