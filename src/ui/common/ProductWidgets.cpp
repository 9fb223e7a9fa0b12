#include "ui/common/ProductWidgets.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "world/HomeManager.h"

COMPONENT(UIItemMakeSlot)
COMPONENT(UIItemTaskSlot)
COMPONENT(UINeedResShow)

void UIItemMakeSlot::Create(int product_id, int count, int currents) {
  MyData = DataBank().GetProductData(product_id);
  if (MyData && UIBtnIcon) UIPriceItem::ShowIcon(UIBtnIcon->GetBelow<Sprite>(), *MyData);
  if (count < 0) return SetText(UILabelCount, "");
  SetText(UILabelCount, currents >= 0 ? Common::GetNeedNumStringLine(count, currents) : std::to_string(count));
}

void UIItemTaskSlot::Create(int /*product_id*/, int task_id, int /*slot*/) {
  m_task_data = DataBank().TaskDB.Find(task_id);
  if (m_task_data) SetText(UILabelTask, m_task_data->Name);
  SetShown(UISpriteLock, !IsOpen());
}

bool UIItemTaskSlot::IsOpen() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && m_task_data && tribe->FindTaskInstByProtoID(m_task_data->ID);
}

void UIItemTaskSlot::OnClickItem() {
  if (!IsOpen()) {
    CommonNetwork::BeginWarning(Texts::Get("Locked"));
  } else if (HomeManager::Instance) {
    const bool is_expedition = m_task_data->MyEventType() == TaskEventType::Explorer;
    HomeManager::Instance->ShowMap(MapType::Task, is_expedition ? m_task_data->ParentID : m_task_data->ID);
  }
}

void UINeedResShow::Create(const std::string& name, int value) {
  SetText(LableValue, value);
  SetSprite(SpriteIcon, name);
  if (SpriteIcon) SpriteIcon->TakeNaturalSize();
}

void UINeedResShow::Create(int product_id, int count) {
  SetText(LableValue, count);
  if (const ProductData* product = DataBank().GetProductData(product_id)) SetSprite(SpriteIcon, product->Icon + "S");
}
