/*
 * Fills the panels for elite levels, tower floors and the endless tower, and starts their battles.
 * Each Create picks a level row, a grade and a heading, and hands them to Fill, which also stores
 * the host and the row. OnClickBattle relies on these two, so Fill has to run first. Only the
 * elite panel also listens for new records and fills itself again.
 */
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

// Shows the enemy of `level`, his grade, and the rewards for beating him.
void TrialPanel::Fill(TaskInst& host, const TaskData& level, int grade, const std::string& number,
                      const std::string& name) {
  m_host = &host;
  m_task_data = &level;
  SetText(UILabelTaskNum, number);
  SetText(UILabelName, name);
  SetText(UILabelInfo, level.Info);
  SetText(UILabelTribeGrade, grade);
  SetShown(UILabelNextRefreshTime, host.RemainTime() > 0);
  ShowTime(UILabelNextRefreshTime, ToInt(host.RemainTime()));
  ShowChief(UISpriteIcon, level.TribeID);
  ShowEnemies(level.TribeID);
  ProductStacks rewards = RewardsOf(level, grade);
  const bool was_won_before = host.TotalFinishCount > 0;
  // FirstDrop rewards are listed only while the host has no victory.
  if (was_won_before) std::erase_if(rewards, [](const ProductStack& reward) { return reward.FirstDrop; });
  ShowRewards(rewards, Souls::AreRandom);  // lists souls, a kind of reward, among the random drops
}

// Begins the battle. If the level is out of date, such as yesterday's, shows a warning instead.
void TrialPanel::OnClickBattle() {
  if (!m_task_data) return;
  if (!IsStillOffered()) {
    Warn("EliteNotOpen");
    TaskMessages::SubmitGetTaskInstByID(m_host->ID);  // asks the server which level is open now
    return;
  }
  CloseUI();
  // The callback captures the row, not the panel, because CloseUI has already been called.
  MapGuide::PlayStory(TaskBoard(), MapGuide::TakeOpeningDialog(*m_task_data),
                      [row = m_task_data] { TaskBoard().OnBeginTaskBattle(*row); });
}

void TrialPanel::OnClickShowMarket() { SeaMap::ShowEliteMarket(); }

void UIEliteTaskInfo::Create(TaskInst& host) {
  ShowLevel(host);
  Listen(RecordEvents::OnGetTaskInstData, [this](TaskInst& task) {
    if (&task == m_host) ShowLevel(task);
  });
}

void UIEliteTaskInfo::ShowLevel(TaskInst& host) {
  const TaskData* level = SeaMap::TaskRow(host.CurEnermyTribeID);
  // Without a row, the panel keeps what it showed before. A click then does nothing if no level
  // was ever filled in, and otherwise fails IsStillOffered because the ids differ.
  if (!level) return;
  // The remainder has no leading zero: an id ending in 07 looks up the text "7".
  Fill(host, *level, level->Grade,
       FormatText(Texts::Get("EliteTitle"), Texts::Get(std::to_string(level->ID % 100)), ""), level->Name);
}

bool UIEliteTaskInfo::IsStillOffered() const {
  return m_host->CurEnermyTribeID == m_task_data->ID && m_host->RemainTime() > 0;
}

void UITowerTaskInfo::Create(TaskInst& floor) {
  const TaskData& row = *floor.MyData();
  // For example, the id 30012 gives floor 12.
  Fill(floor, row, row.Grade, FormatText("第{0}层", floor.ProtoID % 10000), row.Name);
}

void UIEndLessTaskInfo::Create(TaskInst& tower) {
  // Unlike a tower floor, the grade comes from the player's record, not from the row.
  Fill(tower, *tower.MyData(), tower.Grade, FormatText("第{0}轮", tower.Point), "无尽塔");
}
