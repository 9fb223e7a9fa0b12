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
  // A message about rewards makes way, so that the new grade is announced at the same time as the buildings that it
  // unlocks. Rewards that the player has hardly seen are shown again afterwards.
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
  ShowMask(/*transparent=*/true);  // the template has a dark mask of its own, which also covers panels
  for (const Ref<SceneObject>& each : TribeValueList) SetShown(each, false);  // SetTribeValue shows them
  // If the scene ends before the player can have read the message, it appears again in the next scene.
  Listen(Engine::OnSceneEnd, [this] {
    if (!IsHalfOver()) Notifications::Post<UIPopTribeUpgrade>(m_old_grade, m_new_grade);
  });
}

// Shows the old and the new grade, and what the new one brings.
void UIPopTribeUpgrade::Start() {
  UIPopBase::Start();
  SetText(UILabelOldGrade, m_old_grade);
  SetText(UILabelNewGrade, m_new_grade);
  SetText(UILabelPowerTips, Texts::Get("UpgradeGetPower"),
          MultiplySaturating(m_new_grade - m_old_grade, DataBank().MyCommonData().UpgradePower));
  const bool unlocks = ShowUnlocks();
  SetShown(UILabelUnlockTips, unlocks);
  SetShown(NothingUnlocked, !unlocks);
  if (!unlocks && TribeValueTable) TribeValueTable->Position.x = 0;
  // For development: with AutoPilot, the game goes on without a player who could close the message.
  const bool plays_by_itself = Common::Instance->AutoPilot;
  if (plays_by_itself && Common::Instance->CurGameState() == Common::GameState::Battle) WaitToFinish();
}

void UIPopTribeUpgrade::Destroyed() {
  UIPopBase::Destroyed();
  if (!Engine::IsLeavingScene()) OnClosed();
}

// Shows the tasks on the sea map that the new grade unlocks, except the levels of chapters. A tap on a task leads there
// and closes the message. If there are no such tasks, shows whether the grade unlocks skills. Returns false if there is
// nothing to show.
bool UIPopTribeUpgrade::ShowUnlocks() {
  if (!TaskRoot) return false;
  SceneObject& root = TaskRoot->Object();
  const auto is_unlocked_now = [this](int needed_grade) {
    return needed_grade > m_old_grade && needed_grade <= m_new_grade;
  };
  for (const TaskData* task : DataBank().MainTaskList()) {
    if (!is_unlocked_now(task->HomeGrade) || task->IsChapterChild()) continue;
    UIItemTaskSlot* item = PrefabTaskItem.Create(&root);
    if (!item) continue;
    item->Create(/*product_id=*/0, task->ID, /*slot=*/0);
    if (PressPad* pad = item->Get<PressPad>()) Listen(pad->OnClick, [this] { OnClickClose(); });
  }
  if (root.ChildCount() == 0 && is_unlocked_now(DataBank().MyCommonData().UnlockSkillGrade)) {
    PrefabSkillUnlockItem.Create(&root);
  }
  constexpr std::size_t RoomFor = 3;  // a longer row is scaled down to the width of three
  const float scale = Fraction(RoomFor, static_cast<double>(std::max(root.ChildCount(), RoomFor)));
  root.Scale = {scale, scale, 1};
  TaskRoot->Reposition();
  return root.ChildCount() > 0;
}

void UIPopTribeUpgrade::SetTribeValue(int index, int old_value, int new_value) {
  if (index < 0 || index >= std::ssize(TribeValueList) || !TribeValueList[index]) return;
  TribeValueList[index]->Show(true);
  SetLabelText(*TribeValueList[index], "value_old", old_value);
  SetLabelText(*TribeValueList[index], "value_new", new_value);
}
