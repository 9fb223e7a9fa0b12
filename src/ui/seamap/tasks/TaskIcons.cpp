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

// Chapters have a title, and a flag when they are won. Among the levels of a chapter, only those of the type ChildTribe
// have a title and stars.
void UIChildTaskIcon::UpdateStatus() {
  UITaskIconBase::UpdateStatus();
  const bool is_chapter = MyData->Type == TaskType::ChildHost, has_stars = MyData->Type == TaskType::ChildTribe;
  const bool has_title = is_chapter || has_stars || (IsEnable() && !MyData->IsChapterChild());
  SetShown(UILabelTitle, has_title);
  SetShown(UISpriteTitleBG, has_title);
  SetShown(UISpriteFlag, is_chapter && MyInst && MyInst->FinishStars > 0);
  for (const Ref<Sprite>& star : UIStarList) SetShown(star, has_stars && MyInst);
  if (MyInst) ShowStars(UIStarList, MyInst->GetFinishStars());
  if (is_chapter && MyInst) ShowChapter();
  if (MyData->IsChapterChild()) ShowLevel();
}

// The title of a hard chapter has a red outline until the chapter is won. The badge appears when the reward for all
// stars can be collected. FinishStars is 1 for a won chapter, and higher once the player has collected that reward.
void UIChildTaskIcon::ShowChapter() {
  const int level = MyData->Levels;
  if (UILabelTitle && level > 0 && IsEnable() && MyInst->FinishStars <= 0) UILabelTitle->SetOutline(2, {0.8f, 0, 0});
  ShowBadge(IsEnable() && MyInst->FinishStars == 1 &&
            MyInst->GetChildTaskCurStars(level) >= MyInst->GetChildTaskTotalStars(level));
}

// Levels that are not open yet are dark. An open level that was never won shows moving swords, unless it has stars
// (type ChildTribe).
void UIChildTaskIcon::ShowLevel() {
  constexpr float DimmedLight = 0.65f;
  if (UIBtnClick) UIBtnClick->ShowDisabled(!ValidParent());
  if (!UISpriteIcon) return;
  ShowPicture(UISpriteIcon, Common::GetChapterTaskIcon(*MyData));
  const float light = IsEnable() ? 1 : DimmedLight;
  UISpriteIcon->SetColor({light, light, light, UISpriteIcon->Alpha()});
  if (MyData->Type == TaskType::ChildTribe || !IsEnable() || !MyInst || MyInst->TotalFinishCount > 0) return;
  SpriteAnimation& swords = UISpriteIcon->Object().GetOrAdd<SpriteAnimation>();
  swords.Prefix = "IconPK";
  swords.FramesPerSecond = 4;
}

// --- trials ---

// The icon of the elite levels shows the next of them, and the time until they start again from the first. The icon of
// the arena shows how long the player has to wait until the next battle.
void UIChildExtTaskIcon::UpdateStatus() {
  const bool is_elite = MyData->Type == TaskType::EliteHost && MyInst && IsEnable();
  const bool has_next_level = is_elite && MyInst->CheckTaskEventAvalibleNow();
  const TaskData* level = has_next_level ? SeaMap::TaskRow(MyInst->CurEnermyTribeID) : nullptr;
  if (level) {
    // A series has nine elite levels. The last digit of a level's id is its number.
    SetText(UILabelTitle, "{0}({1}/9)", MyData->Name, level->ID % 10);
    ShowChief(UISpriteIcon, level->TribeID);
  }
  UITaskIconBase::UpdateStatus();
  ShowBadge(MyInst && IsEnable() && MyInst->CheckTaskEventAvalibleNow());
  if (is_elite && MyInst->RemainTime() > 0) ShowTaskCountdown();  // also when all levels are won

  TribeInst& tribe = SeaMap::MyTribe();
  const bool is_arena_waiting =
      MyData->Type == TaskType::PKRank && IsEnable() && tribe.GetRemainPKCountToday() > 0 && tribe.RemainPKRankCD() > 0;
  if (is_arena_waiting) {
    ShowCountdown([] { return SeaMap::MyTribe().RemainPKRankCD(); },
                  static_cast<float>(CommonManager::MyCommonData().PKRankCD));
  }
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

// Requests the activity in which tribes fight this boss, and updates the icon each time that its record arrives.
void UIChildActTaskIcon::Start() {
  const ActivityData* row = MyData ? DataBank().ActivityDB.Find(MyData->BindID) : nullptr;
  if (!row) return;
  Listen(RecordEvents::OnGetActivityInstData, [this, row](ActivityInst& activity) {
    const bool is_past = activity.State == ActivityState::Finished && &activity != m_activity_inst;
    if (activity.ProtoID != row->ID || is_past) return;
    m_activity_inst = row->MyType() == ActivityType::BossTask ? SeaMap::MostUrgentHunt() : &activity;
    UpdateStatus();
  });
  ActivityMessages::SubmitGetActivitiesByType(row->MyType(), /*finished=*/false);
}

// The icon is locked while there is no boss to fight. The badge appears when a reward can be collected.
void UIChildActTaskIcon::UpdateStatus() {
  constexpr float SecondsOfFullBar = 3600;  // the bar starts to fill one hour before the boss leaves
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
