#include "ui/seamap/tasks/UIStarTaskInfo.h"

#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "ui/common/Portraits.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UIStarTaskItem)
COMPONENT(UIStarTaskInfo)

// Shows an opponent with his number of stars, and the rewards for beating him.
void UIStarTaskItem::Create(BoxInst& box, int star_grade) {
  MyBoxInst = &box;
  if (const TribeData* enemy = DataBank().GetTribeData(box.BindTargetID)) SetText(UILabelTitle, enemy->Name);
  ShowChief(UISpriteIcon, box.BindTargetID);
  int grade = 0;
  for (const Ref<SceneObject>& stars : StarList) SetShown(stars, ++grade == star_grade);
  ShowChips(m_rewards, PrefabRewardItem, RewardRoot, box.Prices().value_or(ProductStacks()));
  SetChosen(false);
}

void UIStarTaskItem::OnClickBtnStart() { TaskBoard().OnBeginBoxBattle(*MyBoxInst); }

void UIStarTaskInfo::Create(const TaskInst& host) {
  SetText(UILabelName, host.MyData()->Name);
  SetText(UILabelInfo, host.MyData()->Info);
  SetShown(ButtonStart, false);
  m_items.Rebuild(PrefabItem, ItemRoot, host.BoxInstList(), [this](UIStarTaskItem& item, BoxInst* box) {
    item.Create(*box, static_cast<int>(m_items.size()));
    Listen(item.OnChosen, [this, &item] { Choose(item); });
  });
}

void UIStarTaskInfo::Choose(UIStarTaskItem& item) {
  m_chosen = item;
  for (const Ref<UIStarTaskItem>& each : m_items) each->SetChosen(each == m_chosen);
  SetShown(ButtonStart, true);
  ShowChips(m_rewards, PrefabRewardItem, RewardRoot, item.MyBoxInst->Prices().value_or(ProductStacks()));
}
