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

void UIManager::ShowPopMoneyTips(SceneObject* parent, TribeInst& tribe, ProductType type) {
  UIPopMoneyTips* tips = Replace<UIPopMoneyTips>({.Parent = parent}, tribe, type);
  if (tips) tips->Object().Position = {60, -30, 0};
}
void UIManager::ClearPopMoneyTips() { Close<UIPopMoneyTips>(); }

void UIPopMoneyTips::Start() {
  Object().GetOrAdd<UIOnDragClose>();
  Listen(DragController::OnDragControlClick, [this] { Object().Destroy(); });
}

// Adds up the hourly income from the buildings in the village and from the islands.
void UIPopMoneyTips::Create(const TribeInst& tribe, ProductType type) {
  int producer = 0;  // row ID of the kind of building that produces the money or wood
  if (type == ProductType::Money) producer = CommonManager::MoneyProductionProtoID;
  if (type == ProductType::Woods) producer = CommonManager::WoodsProductionProtoID;
  int at_home = 0, on_islands = 0;
  for (const BuildingInst* each : tribe.FindBuildingInstsByProtoID(producer)) {
    if (!each->IsSite()) at_home = AddSaturating(at_home, each->CurProduceCount());
  }
  const std::vector<IslandInst*> islands = tribe.IslandInstList();
  for (const IslandInst* each : islands) {
    if (each->ProductID == type) on_islands = AddSaturating(on_islands, each->GetTributeCountByHours(/*hours=*/1));
  }
  SetText(UILabelTitle, Texts::Get(type.Name()));
  SetText(UILabelMax, producer == 0 ? 0 : TribeInst::MaxMoney);
  SetText(UILabelProduceTotal, AddSaturating(at_home, on_islands));
  SetText(UILabelProduceHome, at_home);
  SetText(UILabelProduceIsland, on_islands);
  SetText(UILabelIslandNums, islands.size());
}
