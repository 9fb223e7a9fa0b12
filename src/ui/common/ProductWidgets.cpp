#include "ui/common/ProductWidgets.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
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

// Shows the name, place and picture of a task, and a lock if the task is not open yet.
void UIItemTaskSlot::Create(int product_id, int task_id, int slot) {
  m_product_id = product_id;  // the product that the player wants to win in the task, or 0
  m_slot = slot;              // the slot of the warrior who needs the product, if any
  m_task_data = DataBank().TaskDB.Find(task_id);
  if (!m_task_data) return;
  const TaskData& row = *m_task_data;
  SetText(UILabelTask, row.Name);
  SetText(UILabelChapter, PlaceName());
  const bool is_difficult = row.Levels > 0;  // Levels is the task's difficulty; 0 is the lowest
  SetShown(UILabelLevels, is_difficult);
  SetSprite(USpriteIcon, row.IsChapterChild() ? Common::GetChapterTaskIcon(row) : row.Icon);
  SetSprite(USpriteBG, is_difficult ? "IconBGSmallRed" : "IconBGSmallGreen");
  ShowLock();
  Listen(RecordEvents::OnGetTaskInstData, &UIItemTaskSlot::ShowLock);  // the task may have just been unlocked
}

void UIItemTaskSlot::ShowLock() {
  SetColor(USpriteBG, IsOpen() ? Palette::White : Palette::Night);
  SetShown(UISpriteLock, !IsOpen());
}

// Returns the line below the task's name. It names the task's chapter or, on an expedition, the task before it.
std::string UIItemTaskSlot::PlaceName() const {
  const TaskData& row = *m_task_data;
  const TaskData* above = DataBank().TaskDB.Find(row.IsChapterChild() ? row.Chapter : row.ParentID);
  if (!above) return "";
  if (row.IsChapterChild()) {
    return FormatText(Texts::Get(above->Levels > 0 ? "TaskLevelName" : "TaskMainName"), above->Name);
  }
  return row.MyEventType() == TaskEventType::Explorer ? Texts::Get("Explorer") + ": " + above->Name : "";
}

bool UIItemTaskSlot::IsExpedition() const {
  return m_task_data->MyEventType() == TaskEventType::Explorer && m_task_data->MyType() != TaskType::Island;
}

bool UIItemTaskSlot::IsOpen() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && m_task_data && tribe->FindTaskInstByProtoID(m_task_data->ID) &&
         (IsExpedition() || TaskInfo::IsOpen(tribe->ID, m_task_data->ID));
}

// Opens the sea map near the task. During a battle, only remembers the place: the map opens there after the battle.
void UIItemTaskSlot::OnClickItem() {
  if (!IsOpen()) return Warn("Locked");
  const int place = IsExpedition() ? m_task_data->ParentID : m_task_data->ID;
  BattleInfo& battle = BattleInfo::Instance();
  const bool is_in_battle = !HomeManager::Instance;
  if (is_in_battle) {
    battle.NextPlaceID = place;
    return;
  }
  const int warrior_id = UIManager::AvatarInWarriorUpgrade();  // read first, because ShowMap closes the panel
  HomeManager::Instance->ShowMap(MapType::Task, place);
  const bool is_for_warrior = m_product_id > 0 && m_slot >= 0;  // he needs a product that the task brings
  // With these values, MapGuide::ReturnToWarrior can open the panel of the warrior again later.
  if (is_for_warrior) battle.SaveProductInfo(m_product_id, warrior_id, m_slot);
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
