#include "ui/seamap/tasks/TaskIcons.h"

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/Portraits.h"
#include "ui/seamap/map/SeaMap.h"

COMPONENT(UIChildTaskIcon)
COMPONENT(UIChildExtTaskIcon)
COMPONENT(UIChildExplorerIcon)
COMPONENT(UIChildActTaskIcon)
COMPONENT(UITowerTaskIcon)
COMPONENT(UIEndLessTaskIcon)

// --- chapters and levels ---

// Shows a chapter, a level of a chapter, or a level that lies directly on the map.
void UIChildTaskIcon::UpdateStatus() {
  UITaskIconBase::UpdateStatus();
  const bool is_chapter = MyData->Type == TaskType::ChildHost;
  const bool has_stars = MyData->Type == TaskType::ChildTribe;
  const bool is_open_on_map = !MyData->IsChapterChild() && IsEnable();
  const bool has_title = is_chapter || has_stars || is_open_on_map;
  SetShown(UILabelTitle, has_title);
  SetShown(UISpriteTitleBG, has_title);
  const bool is_won = MyInst && MyInst->FinishStars > 0;
  SetShown(UISpriteFlag, is_chapter && is_won);
  for (const Ref<Sprite>& star : UIStarList) SetShown(star, has_stars && MyInst);
  if (MyInst) ShowStars(UIStarList, MyInst->GetFinishStars());  // lights the earned stars; hidden ones stay hidden
  if (is_chapter && MyInst) ShowChapter();
  if (MyData->IsChapterChild()) ShowLevel();
}

// The badge appears when the reward for all stars can be collected. FinishStars is 1 for a won chapter, and higher once
// the player has collected that reward.
void UIChildTaskIcon::ShowChapter() {
  const int level = MyData->Levels;
  if (UILabelTitle && level > 0 && IsEnable() && MyInst->FinishStars <= 0) UILabelTitle->SetOutline(2, {0.8f, 0, 0});
  ShowBadge(IsEnable() && MyInst->FinishStars == 1 &&
            MyInst->GetChildTaskCurStars(level) >= MyInst->GetChildTaskTotalStars(level));
}

// Shows a level in the panel of its chapter.
void UIChildTaskIcon::ShowLevel() {
  constexpr float DimmedLight = 0.65f;
  if (UIBtnClick) UIBtnClick->ShowDisabled(!ValidParent());  // until the level before this one is won
  if (!UISpriteIcon) return;
  ShowPicture(UISpriteIcon, Common::GetChapterTaskIcon(*MyData));
  // IsEnable: the level before this one is won, and the tribe has the grade that this level requires.
  const float light = IsEnable() ? 1 : DimmedLight;
  UISpriteIcon->SetColor({light, light, light, UISpriteIcon->Alpha()});
  const bool has_stars = MyData->Type == TaskType::ChildTribe;
  const bool was_never_won = MyInst && MyInst->TotalFinishCount <= 0;
  // Only levels that give no stars show moving swords.
  if (IsEnable() && was_never_won && !has_stars) ShowMovingSwords();
}

void UIChildTaskIcon::ShowMovingSwords() {
  SpriteAnimation& swords = UISpriteIcon->Object().GetOrAdd<SpriteAnimation>();
  swords.Prefix = "IconPK";
  swords.FramesPerSecond = 4;
}

// --- trials ---

// Shows a badge if the player can fight in the elite levels, the trial of stars or the arena now.
void UIChildExtTaskIcon::UpdateStatus() {
  const bool is_open = MyInst && IsEnable();
  const bool can_fight = is_open && MyInst->CheckTaskEventAvalibleNow();
  const bool is_elite = is_open && MyData->Type == TaskType::EliteHost;
  if (is_elite && can_fight) ShowNextEliteLevel();  // changes the title; UpdateStatus then fits the background to it
  UITaskIconBase::UpdateStatus();
  ShowBadge(can_fight);
  if (is_elite && MyInst->RemainTime() > 0) ShowTaskCountdown();
  if (MyData->Type == TaskType::PKRank && IsEnable()) ShowArenaCoolDown();  // does not need MyInst
}

// Shows the enemy's chief and the number of the level. A series has nine elite levels, and the last digit of a level's
// id is its number.
void UIChildExtTaskIcon::ShowNextEliteLevel() {
  const TaskData* level = SeaMap::TaskRow(MyInst->CurEnermyTribeID);
  if (!level) return;
  SetText(UILabelTitle, "{0}({1}/9)", MyData->Name, level->ID % 10);
  ShowChief(UISpriteIcon, level->TribeID);
}

void UIChildExtTaskIcon::ShowArenaCoolDown() {
  TribeInst& tribe = SeaMap::MyTribe();
  const bool has_battles_left = tribe.GetRemainPKCountToday() > 0;
  if (!has_battles_left || tribe.RemainPKRankCD() <= 0) return;
  ShowCountdown([] { return SeaMap::MyTribe().RemainPKRankCD(); },
                static_cast<float>(CommonManager::MyCommonData().PKRankCD));
}

// Until the level is won, its icon burns. If the levels before it are won, the burning icon also has a title and shows
// the enemy's grade.
void UIChildExplorerIcon::UpdateStatus() {
  UITaskIconBase::UpdateStatus();
  const bool is_burning = MyInst && MyInst->FinishStars <= 0;
  SetShown(UISpriteFire, is_burning);
  SetShown(UISpriteTitleBG, is_burning && ValidParent());
  SetShown(UILabelTitle, is_burning && ValidParent());
  SetShown(UILabelGrade, is_burning && ValidParent());
  if (MyInst) SetText(UILabelGrade, MyInst->Grade);
}

void UITowerTaskIcon::UpdateStatus() {
  UITaskIconBase::UpdateStatus();
  SetText(UILabelTime, "首领塔第{0}层", MyData->ID % 10000);
}

// --- bosses ---

// Asks the server for the activities that the icon shows: the fight against the world boss, or the hunts.
void UIChildActTaskIcon::Start() {
  const ActivityData* row = MyData ? DataBank().ActivityDB.Find(MyData->BindID) : nullptr;
  if (!row) return;
  Listen(RecordEvents::OnGetActivityInstData, [this, row](ActivityInst& activity) {
    if (activity.ProtoID != row->ID) return;
    const bool is_shown = &activity == m_activity_inst;
    const bool is_from_earlier_fight = activity.State == ActivityState::Finished && !is_shown;
    if (is_from_earlier_fight) return;
    // Several hunts can take place at the same time. The icon shows the most urgent hunt.
    const bool is_hunt = row->MyType() == ActivityType::BossTask;
    m_activity_inst = is_hunt ? SeaMap::MostUrgentHunt() : &activity;
    UpdateStatus();
  });
  ActivityMessages::SubmitGetActivitiesByType(row->MyType(), /*finished=*/false);
}

// The icon shows a lock while there is no boss to fight. The badge appears when a reward can be collected.
void UIChildActTaskIcon::UpdateStatus() {
  constexpr float SecondsOfFullBar = 3600;  // the time bar fills up during the last hour
  UITaskIconBase::UpdateStatus();
  const bool is_active = IsEnable() && m_activity_inst && SeaMap::IsBossThere(*m_activity_inst);
  SetSprite(UISpriteTitleBG, is_active ? "TitleBGEnemy" : "TitleBGItem");
  SetShown(UISpriteLock, !is_active);
  SetShown(UISliderBossHP, is_active);
  ShowBadge(m_activity_inst && SeaMap::IsRewardWaiting(*m_activity_inst));
  if (!is_active) return;
  ShowCountdown(
      [this] {
        ShowBossHP();  // each second, because other tribes attack the boss, too
        return m_activity_inst->RemainTime();
      },
      SecondsOfFullBar);
}

void UIChildActTaskIcon::ShowBossHP() {
  const float left = Fraction(m_activity_inst->TargetScore, m_activity_inst->TotalScore);
  SetValue(UISliderBossHP, left);
  SeaMap::ShowPercentWithDecimals(UILabelHpPercent, left);
}
