#include "ui/seamap/tasks/TrialPanels.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/TaskRows.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/Portraits.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(TrialPanel)
COMPONENT(UIEliteTaskInfo)
COMPONENT(UITowerTaskInfo)
COMPONENT(UIEndLessTaskInfo)

void TrialPanel::Fill(TaskInst& host, const TaskData& fought, int grade, const std::string& number,
                      const std::string& name) {
  m_host = &host;
  m_task_data = &fought;
  SetText(UILabelTaskNum, number);
  SetText(UILabelName, name);
  SetText(UILabelInfo, fought.Info);
  SetText(UILabelTribeGrade, grade);
  SetShown(UILabelNextRefreshTime, host.RemainTime() > 0);
  ShowTime(UILabelNextRefreshTime, ToInt(host.RemainTime()));
  ShowChief(UISpriteIcon, fought.TribeID);
  ShowEnemies(fought.TribeID);
  ProductStacks rewards = RewardsOf(fought, grade);
  if (host.TotalFinishCount > 0) std::erase_if(rewards, [](const ProductStack& each) { return each.FirstDrop; });
  ShowRewards(rewards, true);
}

void TrialPanel::OnClickBattle() {
  if (!m_task_data) return;
  if (!IsStillOffered()) {
    Warn("EliteNotOpen");
    TaskMessages::SubmitGetTaskInstByID(m_host->ID);  // which may have begun anew
    return;
  }
  CloseUI();
  MapGuide::PlayStory(TaskBoard(), MapGuide::TakeOpeningDialog(*m_task_data),
                      [row = m_task_data] { TaskBoard().OnBeginTaskBattle(*row); });
}

void TrialPanel::OnClickShowMarket() { SeaMap::ShowEliteMarket(); }

void UIEliteTaskInfo::Create(TaskInst& host) {
  ShowLevel(host);
  Listen(RecordEvents::OnGetTaskInstData, [this](TaskInst& task) {
    if (&task == m_host) ShowLevel(task);  // a new day begins with the first
  });
}

void UIEliteTaskInfo::ShowLevel(TaskInst& host) {
  const TaskData* level = SeaMap::TaskRow(host.CurEnermyTribeID);
  if (!level) return;
  Fill(host, *level, level->Grade,
       FormatText(Texts::Get("EliteTitle"), Texts::Get(std::to_string(level->ID % 100)), ""), level->Name);
}

bool UIEliteTaskInfo::IsStillOffered() const {
  return m_host->CurEnermyTribeID == m_task_data->ID && m_host->RemainTime() > 0;
}

void UITowerTaskInfo::Create(TaskInst& floor) {
  const TaskData& row = *floor.MyData();
  Fill(floor, row, row.Grade, FormatText("第{0}层", floor.ProtoID % 10000), row.Name);
}

void UIEndLessTaskInfo::Create(TaskInst& tower) {
  Fill(tower, *tower.MyData(), tower.Grade, FormatText("第{0}轮", tower.Point), "无尽塔");
}
