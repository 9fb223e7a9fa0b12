#include "ui/home/hud/UIPopTribeUpgrade.h"

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/Notifications.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "ui/common/ProductWidgets.h"
#include "ui/home/rewards/UIPopGetReward.h"

COMPONENT(UIPopTribeUpgrade)

namespace {

void SetLabelText(const SceneObject& parent, std::string_view label_name, const FormatArgument& text) {
  if (const SceneObject* label = parent.FindBelow(label_name)) SetText(label->Get<Label>(), text);
}

}  // namespace

void UIManager::ShowPopTribeUpgrade(int old_grade, int new_grade) {
  // An open message about rewards makes way for the message about the new grade. If the player has hardly seen the
  // rewards, they are shown again afterwards.
  UIPopGetReward* reward = Find<UIPopGetReward>();
  const ProductStacks unread = reward ? reward->GiveWay() : ProductStacks();
  Notifications::Post<UIPopTribeUpgrade>(old_grade, new_grade);
  ShowPopGetReward(unread);
}

void UIPopTribeUpgrade::Create(int old_grade, int new_grade) {
  m_old_grade = old_grade;
  m_new_grade = new_grade;
}

void UIPopTribeUpgrade::Created() {
  ShowMask(/*transparent=*/true);  // transparent, because the template has a dark mask of its own
  for (const Ref<SceneObject>& each : TribeValueList) SetShown(each, false);  // SetTribeValue shows them
  // If the scene ends before the player can have read the message, it appears again later.
  Listen(Engine::OnSceneEnd, [this] {
    if (!IsHalfOver()) Notifications::Post<UIPopTribeUpgrade>(m_old_grade, m_new_grade);
  });
}

// Shows the old and the new grade, and what the new grade brings.
void UIPopTribeUpgrade::Start() {
  UIPopBase::Start();
  SetText(UILabelOldGrade, m_old_grade);
  SetText(UILabelNewGrade, m_new_grade);
  const int restored_power = MultiplySaturating(m_new_grade - m_old_grade, DataBank().MyCommonData().UpgradePower);
  SetText(UILabelPowerTips, Texts::Get("UpgradeGetPower"), restored_power);

  const bool has_unlocks = ShowUnlocks();
  SetShown(UILabelUnlockTips, has_unlocks);
  SetShown(NothingUnlocked, !has_unlocks);
  if (!has_unlocks && TribeValueTable) TribeValueTable->Position.x = 0;  // moves into the middle

  // AutoPilot is a setting for developers, with which the game plays by itself. Then nobody taps on the message during
  // a battle, so it closes immediately: WaitToFinish starts the closing animation.
  const bool is_in_battle = Common::Instance->CurGameState() == Common::GameState::Battle;
  if (Common::Instance->AutoPilot && is_in_battle) WaitToFinish();
}

void UIPopTribeUpgrade::Destroyed() {
  UIPopBase::Destroyed();
  if (!Engine::IsLeavingScene()) OnClosed();
}

// Shows the tasks that the new grade unlocks, or else a note about unlocked skills. Returns false if the grade unlocks
// neither tasks nor skills.
bool UIPopTribeUpgrade::ShowUnlocks() {
  constexpr std::size_t ItemsInFullSize = 3;
  if (!TaskRoot) return false;
  for (const TaskData* task : DataBank().MainTaskList()) {
    if (IsUnlockedNow(task->HomeGrade) && !task->IsChapterChild()) AddTask(*task);
  }
  SceneObject& row = TaskRoot->Object();
  const bool unlocks_skills = IsUnlockedNow(DataBank().MyCommonData().UnlockSkillGrade);
  if (row.ChildCount() == 0 && unlocks_skills) PrefabSkillUnlockItem.Create(&row);

  // If there are more than three items, makes them smaller, so that the row does not become longer.
  const std::size_t items = std::max(row.ChildCount(), ItemsInFullSize);
  const float scale = Fraction(ItemsInFullSize, static_cast<double>(items));
  row.Scale = {scale, scale, 1};
  TaskRoot->Reposition();
  return row.ChildCount() > 0;
}

// Adds a task to the list of tasks that the new grade unlocks. A tap on the task closes this message.
void UIPopTribeUpgrade::AddTask(const TaskData& task) {
  UIItemTaskSlot* item = PrefabTaskItem.Create(&TaskRoot->Object());
  if (!item) return;
  item->Create(/*product_id=*/0, task.ID, /*slot=*/0);
  if (PressPad* pad = item->Get<PressPad>()) Listen(pad->OnClick, [this] { OnClickClose(); });
}

void UIPopTribeUpgrade::SetTribeValue(int index, int old_value, int new_value) {
  if (index < 0 || index >= std::ssize(TribeValueList) || !TribeValueList[index]) return;
  TribeValueList[index]->Show(true);
  SetLabelText(*TribeValueList[index], "value_old", old_value);
  SetLabelText(*TribeValueList[index], "value_new", new_value);
}
