#include "ui/seamap/tasks/UIChildTaskBoard.h"

#include <array>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Random.h"
#include "platform/draw/Picture.h"
#include "ui/common/UIPromotionBtn.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"

COMPONENT(UIChildTaskBoard)

namespace {

constexpr int AllStars = 3;

// Whether the player has won all levels of the chapter at the lowest difficulty.
bool AreNormalLevelsWon(int chapter_id) {
  return std::ranges::all_of(DataBank().GetTasksByChapterAndLevel(chapter_id, 0), [](const TaskData* row) {
    const TaskInst* task = SeaMap::MyTask(row->ID);
    return !row->IsChapterChild() || (task && task->FinishStars > 0);
  });
}

// Whether the chapter has a battle of this difficulty that is open and not won yet.
bool HasBattleToWin(int chapter_id, int difficulty) {
  return std::ranges::any_of(DataBank().GetTasksByChapterAndLevel(chapter_id, difficulty), [](const TaskData* row) {
    const TaskInst* task = SeaMap::MyTask(row->ID);
    return row->IsChapterChild() && task && task->FinishStars <= 0 && TaskInfo::IsOpen(task->TribeInstID, row->ID);
  });
}

// Returns the next chapter (step 1) or the previous one (step -1), or null if it does not exist or is not open.
// Neighbouring chapters have successive ids.
TaskInst* AdjacentChapter(const TaskInst& chapter, int step) {
  TaskInst* other = SeaMap::MyTask(chapter.ProtoID + step);
  const bool is_open = other && TaskInfo::IsOpen(other->TribeInstID, other->ProtoID);
  return is_open && other->MyData()->Type == TaskType::ChildHost ? other : nullptr;
}

// Returns a small random offset for a dot, so that the dotted path is not quite straight.
Vec2 OffsetOfDot(std::int64_t seed) {
  const int x = Random(seed).Next(-3, 3), y = Random(seed + 10).Next(-12, 12);
  return {static_cast<float>(x), static_cast<float>(y)};
}

}  // namespace

// Hides this panel while the panel of a level is open, and keeps the icons up to date.
void UIChildTaskBoard::Created() {
  MapPanel::Created();
  ForgetWantedItem();
  Listen(UITaskTribeInfo::OnTaskTribeInfoOpened, [this](UITaskTribeInfo&, bool opened) { HideWhile(opened); });
  Listen(RecordEvents::OnGetTaskInstData, [this](TaskInst& task) {
    if (&task == MyInst) UpdateIcons();
  });
  Listen(TaskMessages::OnFinshTaskInstData, [this](TaskInst& task) {
    if (&task == MyInst) GoToNextLevel();
  });
}

// Forgets which item the player was looking for earlier.
void UIChildTaskBoard::ForgetWantedItem() {
  BattleInfo::Instance().SaveProductInfo(/*product_id=*/0, /*avatar_inst_id=*/0, /*item_slot=*/0);
}

void UIChildTaskBoard::Destroyed() {
  MapPanel::Destroyed();
  if (UITaskTribeInfo* level = UIManager::Find<UITaskTribeInfo>()) level->CloseUI();
  OnUIChildTaskBoardOpened(*this, false);
}

void UIChildTaskBoard::Create(TaskInst& chapter, int child_id) {
  MyInst = &chapter;
  m_requested_level_id = child_id;
  UpdateStatus(/*first_open=*/true, FirstLevel());
}

void UIChildTaskBoard::OnClickBtnClose() {
  MapPanel::OnClickBtnClose();
  MapGuide::ReturnToWarrior();
}

// Returns the difficulty at which the panel opens.
int UIChildTaskBoard::FirstLevel() const {
  if (const TaskData* child = SeaMap::TaskRow(m_requested_level_id)) return child->Levels;
  const int level = MyInst->MyData()->Levels;
  const bool is_only_hard_left =
      level <= 0 && AreNormalLevelsWon(MyInst->ProtoID) && HasBattleToWin(MyInst->ProtoID, 1);
  return is_only_hard_left ? 1 : level;
}

bool UIChildTaskBoard::HasAllStars(int level) const {
  return MyInst->GetChildTaskCurStars(level) >= MyInst->GetChildTaskTotalStars(level);
}

// --- contents ---

// Shows the chapter's battles at the difficulty `level`. The background fades in, unless the panel has just opened.
void UIChildTaskBoard::UpdateStatus(bool first_open, int level) {
  m_cur_level = level;
  SetText(UILableName, Texts::Get(level > 0 ? "TaskLevelName" : "TaskMainName"), MyInst->MyData()->Name);
  ShowTabs();
  ShowPicture(!first_open);
  ShowProgress();
  CreateItems(first_open);
  OnUIChildTaskBoardOpened(*this, true);
}

// Updates the icons in their places instead of creating them again, because the player may be about to tap one, and the
// guide hand may point at one.
void UIChildTaskBoard::UpdateIcons() {
  ShowProgress();
  for (const Ref<UITaskItem>& item : m_task_item_list) {
    item->Create(*item->MyData, SeaMap::MyTask(item->MyData->ID), /*first_open=*/true);
  }
}

void UIChildTaskBoard::ShowProgress() {
  SetText(UILabelStars, Common::GetNeedNumStringLine(MyInst->GetChildTaskTotalStars(m_cur_level),
                                                     MyInst->GetChildTaskCurStars(m_cur_level)));
  SetShown(UIBtnPrev, AdjacentChapter(*MyInst, -1) != nullptr);
  SetShown(UIBtnNext, AdjacentChapter(*MyInst, 1) != nullptr);
  ShowFullStarReward();
}

// Shows a tab for each difficulty of the chapter, and highlights the current one.
void UIChildTaskBoard::ShowTabs() {
  constexpr Color Chosen{197 / 255.f, 57 / 255.f, 6 / 255.f}, Other{62 / 255.f, 44 / 255.f, 34 / 255.f};
  const std::array tabs{UIBtnLevel0, UIBtnLevel1, UIBtnLeve20, UIBtnLeve21};  // for the difficulties 0, 1, 2 and 3
  for (std::size_t i = 0; i < tabs.size(); ++i) {
    const Ref<Button>& tab = tabs[i];
    if (!tab) continue;
    const int difficulty = static_cast<int>(i);
    const bool is_chosen = difficulty == m_cur_level;
    SetShown(tab, !DataBank().GetTasksByChapterAndLevel(MyInst->ProtoID, difficulty).empty());
    tab->SetNormalSprite(is_chosen ? "ButtonOn" : "Button");
    SetColor(tab->GetBelow<Label>(), is_chosen ? Chosen : Other);
  }
}

// Shows the chapter's background. If `fades` is set, the new picture fades in over the old one.
void UIChildTaskBoard::ShowPicture(bool fades) {
  constexpr float FadeTime = 0.3f;
  if (UITextureBGList.size() < 2) return;
  FreePicture &old_background = *UITextureBGList[0], &background = *UITextureBGList[1];
  const std::string& icon = MyInst->MyData()->Icon;
  std::string picture = "SceneBG/" + (icon.empty() ? "ChildMap1" : icon);
  if (m_cur_level > 0) picture += "e";  // hard levels have a picture of their own
  old_background.SetPicture(background.Picture());
  background.SetPicture(Picture::Load(picture));
  SetShown(old_background, fades);
  if (fades) TweenAlpha::Begin(background.Object(), FadeTime, 0, 1);
}

// Shows the reward for winning all stars at the lowest difficulty, until the player has collected it.
void UIChildTaskBoard::ShowFullStarReward() {
  constexpr int LowestDifficulty = 0;
  // MyInst->HasAllStars() only tells whether the player has collected the reward, not whether he has earned it.
  const bool is_uncollected = !MyInst->HasAllStars();
  const bool is_ready = is_uncollected && HasAllStars(LowestDifficulty);
  const ProductStacks& rewards = MyInst->MyData()->ProductResources();
  SetShown(UIBtnFullStar, is_uncollected && m_cur_level == LowestDifficulty);
  SetShown(FullStarEffectRoot, is_ready);
  if (UIPriceItemFullStar && !rewards.empty()) UIPriceItemFullStar->Create(rewards.front());
  if (UINumsLevel0) UINumsLevel0->UpdateNums(is_ready);
}

// Creates the icons of the levels at the current difficulty (m_cur_level), with a dotted path between them. The icons
// fade in, unless the panel has just opened.
void UIChildTaskBoard::CreateItems(bool first_open) {
  ItemRoot->DestroyChildren();
  m_task_item_list.clear();
  m_spot_count = 0;
  int number = -1;  // the index of the level at this difficulty
  for (const TaskData* row : DataBank().GetTasksByChapterAndLevel(MyInst->ProtoID, m_cur_level)) {
    ++number;
    SceneObject* created = CreateFrom(CommonNetwork::LoadResource(ResourceType::Task, row->PrefabName), ItemRoot.Get());
    UITaskItem* item = created ? created->Get<UITaskItem>() : nullptr;
    if (!item) continue;  // the level has no template
    item->Create(*row, SeaMap::MyTask(row->ID), first_open);
    if (!m_task_item_list.empty()) DrawPathBetween(*m_task_item_list.back(), *item, number);
    m_task_item_list.push_back(item);
  }
  MarkLevelToPlay();
}

// Marks the requested level (m_requested_level_id) or the next level to win, whichever comes first in the list.
void UIChildTaskBoard::MarkLevelToPlay() {
  const int requested_id = m_requested_level_id;
  m_requested_level_id = 0;
  for (const Ref<UITaskItem>& item : m_task_item_list) {
    const bool is_requested = item->MyData->ID == requested_id;
    const bool is_next = item->MyInst && item->MyInst->FinishStars == 0 && item->IsEnable();
    if (!is_requested && !is_next) continue;
    m_last_point_effect = TaskBoard().CreatePointEffect(*item);
    return;
  }
}

// Draws the path between two levels as dots that appear one after the other. `number` is the second level's index at
// this difficulty.
void UIChildTaskBoard::DrawPathBetween(const UITaskItem& from, const UITaskItem& to, int number) {
  constexpr float SecondsBetweenDots = 0.05f;
  const Vec2 start = SeaMap::PlaceOf(from.Object()), end = SeaMap::PlaceOf(to.Object());
  const int dots = SpotDist > 0 ? ToInt((end - start).Length() / SpotDist) : 0;
  for (int i = 0; i < dots; ++i) {
    TweenAlpha* dot = PrefabSpot.Create(ItemRoot.Get());
    if (!dot) return;  // the panel's template may leave out PrefabSpot: then there are no dots
    const Vec2 on_line = Lerp(start, end, Fraction(i + 1, dots + 1));
    const std::int64_t seed = std::int64_t{to.MyData->ID} * 100 + i + number * 50;  // always the same for a dot
    dot->Object().Position = SeaMap::ToPosition(on_line + OffsetOfDot(seed));
    dot->Delay = static_cast<float>(m_spot_count++) * SecondsBetweenDots;
    dot->Restart();
  }
}

UITaskItem* UIChildTaskBoard::FindTaskItem(int task_id) const {
  for (const Ref<UITaskItem>& item : m_task_item_list) {
    if (item->MyData->ID == task_id) return item.Get();
  }
  return nullptr;
}

void UIChildTaskBoard::ClearPointEffect() {
  if (const Ref<SceneObject> effect = std::exchange(m_last_point_effect, {})) effect->Destroy();
}

// --- buttons ---

// Shows the levels at another difficulty, or a warning if they are not open yet.
void UIChildTaskBoard::ChooseLevel(int level) {
  const LocalData::Rows<TaskData> rows = DataBank().GetTasksByChapterAndLevel(MyInst->ProtoID, level);
  if (rows.empty()) return;
  const bool is_open = SeaMap::MyTask(rows.front()->ID) != nullptr;
  if (!is_open) return SeaMap::WarnLockedByParent(*rows.front());
  UpdateStatus(/*first_open=*/false, level);
}

void UIChildTaskBoard::ChooseChapter(int step) {
  TaskInst* chapter = AdjacentChapter(*MyInst, step);
  if (!chapter) return;
  MyInst = chapter;
  UpdateStatus(/*first_open=*/false, m_cur_level);
}

// Collects the reward for winning all stars. The button for this only appears at the lowest difficulty.
void UIChildTaskBoard::OnClickGetFullStarRewards() {
  if (MyInst->FinishStars > 1) return;  // already collected
  if (!HasAllStars(m_cur_level)) return Warn("NotFullStars");
  TaskMessages::SubmitTaskInstFin(AccountInfo::TribeInstID, MyInst->ProtoID, AllStars, 0);
}

// Called when the player has collected the reward for all stars. Opens the map again, at the next level to win, which
// may be in another chapter.
void UIChildTaskBoard::GoToNextLevel() {
  CloseUI();
  Common::Instance->SetCurMapType(MapType::Task, 0, /*auto_open=*/true);
  TaskBoard().ShowTaskList();
}
