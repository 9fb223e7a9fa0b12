#include "ui/seamap/ports/UIPortInfo.h"

#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIBoat.h"

COMPONENT(UIIslandIcon)
COMPONENT(UIPortInfo)

// Shows an island. If it is not open yet, it is dark, and its name is hidden.
void UIIslandIcon::Create(const TaskData& island) {
  MyData = &island;
  m_title_color = UILabelName->Color();
  ShowPicture(UISpriteIcon, island.Icon.empty() ? SeaMap::IslandPicture(island.ID) : island.Icon);
  UILabelName->SetText(IsEnable() ? island.Name : "???");
  if (IsEnable()) return;
  UISpriteBG->SetColor(Palette::Night);
  UISpriteIcon->SetColor(Palette::Night);
}

bool UIIslandIcon::IsEnable() const { return TaskInfo::ValidTaskByMasterGrade(AccountInfo::TribeInstID, MyData->ID); }

void UIIslandIcon::OnSelected(bool is_current) {
  UIBtnClick->SetNormalSprite(is_current ? "BGBlockOn" : "BGBlock");
  UILabelName->SetColor(is_current ? m_title_color : Palette::Grey);
}

// --- the panel ---

// Lists the islands, and selects the first one that is open. If none is open, selects the first one.
void UIPortInfo::Create(const TaskData& port) {
  SetText(UILabelName, port.Name);
  SetShown(UIBtnConfirm, false);
  m_island_icon_list.Rebuild(PrefabIslandIcon, IslandRoot, DataBank().GetTasksByParent(port.ID),
                             [this](UIIslandIcon& icon, const TaskData* island) {
                               icon.Create(*island);
                               Listen(icon.UIBtnClick->OnClick, [this, &icon] { SelectIslandIcon(icon); });
                             });
  if (m_island_icon_list.empty()) return;
  UIIslandIcon* first_open = m_island_icon_list.Find([](const UIIslandIcon& icon) { return icon.IsEnable(); });
  SelectIslandIcon(first_open ? *first_open : *m_island_icon_list[0]);
  Listen(RecordEvents::OnGetTaskInstData, [this](TaskInst& task) {
    if (task.ProtoID == m_target->MyData->ID) UpdateTargetStatus();
  });
}

void UIPortInfo::Refresh() {
  MapPanel::Refresh();
  OnPortInfoOpened(*this);
}

void UIPortInfo::SelectIslandIcon(UIIslandIcon& icon) {
  m_target = icon;
  for (const Ref<UIIslandIcon>& each : m_island_icon_list) each->OnSelected(each == m_target);
  UpdateTargetStatus();
}

// Shows the selected island: how far the boat has come, the rewards, and the price of the next leg. If the island is
// not open yet, shows the required grade instead.
void UIPortInfo::UpdateTargetStatus() {
  const TaskData& row = *m_target->MyData;
  const TaskInst* island = m_target->IsEnable() ? SeaMap::MyTask(row.ID) : nullptr;
  const bool is_open = island != nullptr;
  const float progress = is_open ? Fraction(island->CurRootSpot, row.RootStep) : 0;
  SeaMap::ShowPercent(UILabelProcess, FloorToInt(progress * 100));
  SetValue(UISliderProcess, progress);
  SetText(UILabelInfo, is_open ? row.Info : SeaMap::LockedByGradeText(row));
  SetShown(UILabelBoatTips, is_open);
  SetShown(UIBtnConfirm, is_open);
  const ProductStacks rewards = is_open ? island->GetFinishBoatRewards() : ProductStacks();
  ShowChips(m_reward_obj_list, PrefabRewardItem, RewardRoot, rewards);
  if (is_open) ShowNextLeg(*island);
}

// Shows what the boat's next leg costs, and whether it is the first one.
void UIPortInfo::ShowNextLeg(const TaskInst& island) {
  const bool has_left_port = island.CurRootSpot > 0;
  UIBtnConfirm->SetNormalSprite(has_left_port ? "ButtonYellow" : "ButtonGreen");
  SetText(UILabelButton, Texts::Get(has_left_port ? "Continue" : "GoSea"));
  if (UIGoPriceItem) UIGoPriceItem->CreateCost(island.GetForwardResources());
}

// Does the same as a tap on the boat that sails to the selected island.
void UIPortInfo::OnClickBoat() {
  CloseUI();
  TaskInst* island = SeaMap::MyTask(m_target->MyData->ID);
  if (UIBoat* boat = island ? TaskBoard().CreateBoat(*island) : nullptr) boat->OnClickBoat();
}
