#include "ui/home/buildings/UIBossIdolProduct.h"

#include "app/openers/BuildingOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/ui/widgets/Look.h"
#include "ui/home/buildings/UIBuildingModelItem.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBossIdolProduct)

void UIManager::ShowBossIdolProduct(Building& building, int product_id) {
  Replace<UIBossIdolProduct>(building, product_id);
}

// Shows the name, the description and a model of the idol.
void UIBossIdolProduct::Create(Building& owner, int product_id) {
  Opened::Add(*this, [this] { OnClickClose(); });  // lets the Back key close this panel
  m_owner_building = owner;
  m_product_id = product_id;
  const BuildingData* idol = DataBank().GetBuildingData(product_id);  // product and building have the same ID
  if (!idol) return;
  SetText(UILabelTitle, idol->Name);
  SetText(UILabelInfo, idol->Info);
  if (!m_building_model_item) ShowModel();
}

void UIBossIdolProduct::ShowModel() {
  m_building_model_item = PrefabBuildingModelItem.Create(ModelRoot.Get());
  if (!m_building_model_item) return;
  m_building_model_item->Create(m_product_id);
  SetShown(m_building_model_item->UILabelName, false);  // this panel has a title of its own
}

void UIBossIdolProduct::OnClickRecycle() {
  BuildingInst* hall = m_owner_building ? m_owner_building->MyInst : nullptr;
  if (!hall || !hall->RecycleStorage(m_product_id, 1)) return;
  OnClickClose();
  BuildingMessages::SubmitRecycleStorage(hall->ID, m_product_id, 1);
}

// Takes the player to the oldest pedestal of this kind in the village, if there is one.
void UIBossIdolProduct::OnClickPlace() {
  OnClickClose();
  if (HomeManager::Instance) HomeManager::Instance->GoToBuilding(m_product_id);
}

Rect UIBossIdolProduct::BuildDefaultLook(std::string_view name, const DefaultParts& parts) {
  return Look::MakeFramedPanel(*this, name, parts);
}
