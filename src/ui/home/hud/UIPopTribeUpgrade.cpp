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

void WriteInto(const SceneObject& row, std::string_view name, const FormatArgument& text) {
  if (const SceneObject* found = row.FindBelow(name)) SetText(found->Get<Label>(), text);
}

}  // namespace

void UIManager::ShowPopTribeUpgrade(int old_grade, int new_grade) {
  // What the grade opens pops up around its news at once, so the reward that has brought it gives way.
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
  ShowMask(true);  // the dark one of its own lies over panels, too
  for (const Ref<SceneObject>& each : TribeValueList) SetShown(each, false);
  Listen(Engine::OnSceneEnd, [this] {
    if (!IsHalfOver()) Notifications::Post<UIPopTribeUpgrade>(m_old_grade, m_new_grade);
  });
}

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
  if (Common::Instance->AutoPilot && Common::Instance->CurGameState() == Common::GameState::Battle) WaitToFinish();
}

void UIPopTribeUpgrade::Destroyed() {
  UIPopBase::Destroyed();
  if (!Engine::IsLeavingScene()) OnClosed();
}

bool UIPopTribeUpgrade::ShowUnlocks() {
  if (!TaskRoot) return false;
  SceneObject& root = TaskRoot->Object();
  const auto is_gained = [this](int needed) { return needed > m_old_grade && needed <= m_new_grade; };
  for (const TaskData* task : DataBank().MainTaskList()) {
    if (!is_gained(task->HomeGrade) || task->IsChapterChild()) continue;
    UIItemTaskSlot* item = PrefabTaskItem.Create(&root);
    if (!item) continue;
    item->Create(0, task->ID, 0);
    if (PressPad* pad = item->Get<PressPad>()) Listen(pad->OnClick, [this] { OnClickClose(); });
  }
  if (root.ChildCount() == 0 && is_gained(DataBank().MyCommonData().UnlockSkillGrade)) {
    PrefabSkillUnlockItem.Create(&root);
  }
  constexpr std::size_t SideBySide = 3;  // more are shrunk to the same width
  const float scale = Fraction(SideBySide, static_cast<double>(std::max(root.ChildCount(), SideBySide)));
  root.Scale = {scale, scale, 1};
  TaskRoot->Reposition();
  return root.ChildCount() > 0;
}

void UIPopTribeUpgrade::SetTribeValue(int index, int old_value, int new_value) {
  if (index < 0 || index >= std::ssize(TribeValueList) || !TribeValueList[index]) return;
  TribeValueList[index]->Show(true);
  WriteInto(*TribeValueList[index], "value_old", old_value);
  WriteInto(*TribeValueList[index], "value_new", new_value);
}
