#include "ui/social/ranks/RankDetails.h"

#include <algorithm>
#include <functional>

#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "ui/battle/arena/CombatRows.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "world/HomeManager.h"

COMPONENT(UITotalBattlePointInfo)
COMPONENT(UIStarRankInfo)
COMPONENT(UIIslandRankInfo)

namespace {

// Returns the sum of measure(item) for all items. `measure` may also be a member, such as &AvatarInst::Grade.
template <class Items, class Measure>
std::int64_t SumOver(const Items& items, const Measure& measure) {
  std::int64_t sum = 0;
  for (const auto& item : items) sum += std::invoke(measure, item);
  return sum;
}

// Returns the average of measure(item) for all items, or 0 if there are none.
template <class Items, class Measure>
double AverageOver(const Items& items, const Measure& measure) {
  return items.empty() ? 0 : static_cast<double>(SumOver(items, measure)) / static_cast<double>(items.size());
}

template <class Items, class Measure>
void ShowAverage(const Ref<Label>& label, const Items& items, const Measure& measure) {
  SetText(label, RoundTo(AverageOver(items, measure), 1));
}

// Lights the stars. For an average such as 2.4, a bright copy covers 40 % of the third star, which is dark.
void ShowAverageStars(const std::vector<Ref<Sprite>>& stars, double average) {
  const int whole = FloorToInt(average);
  ShowStars(stars, whole);
  const bool has_dark_star = whole >= 0 && whole < std::ssize(stars);
  if (!has_dark_star || average == whole) return;
  const Sprite& dark_star = *stars[static_cast<std::size_t>(whole)];
  Sprite& bright_part = *SceneObject::Copy(&dark_star.Object(), dark_star.Object().Parent())->Get<Sprite>();
  bright_part.SetColor(Palette::White);
  bright_part.SetType(SpriteType::Filled);
  bright_part.SetFill(static_cast<float>(average - whole));
}

// Shows the sum of the avatars' battle points, the number of avatars, and their average grade and stars.
void ShowTroop(const std::vector<AvatarInst*>& avatars, const Ref<Label>& points, const Ref<Label>& count,
               const Ref<Label>& grade, const std::vector<Ref<Sprite>>& stars) {
  SetText(points, SumOver(avatars, [](AvatarInst* each) { return each->TotalBattlePoint(); }));
  SetText(count, avatars.size());
  ShowAverage(grade, avatars, &AvatarInst::Grade);
  ShowAverageStars(stars, AverageOver(avatars, &AvatarInst::Stars));
}

void GoToBuilding(int proto_id) {
  UIManager::ClearUIs();
  if (HomeManager::Instance) HomeManager::Instance->GoToBuilding(proto_id);
}

// Shows how many islands there are, and their average grade.
void ShowIslands(const std::vector<const IslandInst*>& islands, const Ref<Label>& count, const Ref<Label>& grade) {
  SetText(count, islands.size());
  ShowAverage(grade, islands, &IslandInst::Grade);
}

// Returns how much all these islands together produce in an hour.
std::int64_t HourlyTribute(const std::vector<const IslandInst*>& islands) {
  return SumOver(islands, [](const IslandInst* island) { return island->GetTributeCountByHours(1); });
}

// Shows the number of battles, and which part of them was won, in percent.
void ShowWinRate(const Ref<Label>& count, const Ref<Label>& rate, std::int64_t wins, std::int64_t losses) {
  SetText(count, wins + losses);
  SetText(rate, wins + losses > 0 ? FormatText("{0}%", wins * 100 / (wins + losses)) : "--");
}

}  // namespace

// --- battle points ---

// Shows the battle points and the grades of the warriors, the bosses and the chief.
void UITotalBattlePointInfo::Create(const TribeInst& tribe) {
  ShowTroop(tribe.RecruitedAvatars(AvatarType::Warrior), UILabelWarriorPoint, UILabelWarriorCount, UILabelWarriorGrade,
            WarriorStarList);
  ShowTroop(tribe.RecruitedAvatars(AvatarType::Boss), UILabelBossPoint, UILabelBossCount, UILabelBossGrade,
            BossStarList);

  AvatarInst* chief = tribe.MasterAvatarInst();
  if (!chief) return;
  SetText(UILabelHeroPoint, chief->TotalBattlePoint());
  SetText(UILabelHeroGrade, chief->Grade);
  ShowAverage(UILabelHeroEquipGrade, chief->EquipInstList(), &EquipInst::Grade);
  ShowAverage(UILabelHeroSkillGrade, chief->MySkillIDs, [chief](int id) { return chief->GetSkillGrade(id); });
}

void UITotalBattlePointInfo::OnClickGotoHero() { GoToBuilding(CommonManager::HomeProtoID); }
void UITotalBattlePointInfo::OnClickGotoWarrior() { GoToBuilding(CommonManager::TechnologyProtoID); }
void UITotalBattlePointInfo::OnClickGotoBoss() { GoToBuilding(CommonManager::GodHallProtoID); }

// --- battles for islands ---

void UIStarRankInfo::Create(const TribeInst& tribe) {
  ShowWinRate(UILabelAttCount, UILabelAttWinRate, tribe.IslandAttWinCount(), tribe.IslandAttLoseCount());
  ShowWinRate(UILabelDefCount, UILabelDefWinRate, tribe.IslandDefWinCount(), tribe.IslandDefLoseCount());
  m_obj_list.Rebuild(PrefabCombatItem, ItemRoot, tribe.IslandCombatInstList,
                     [](UIMessageCombatItem& row, CombatInst* combat) { row.Create(*combat); });
  SetShown(EmptyListTip, m_obj_list.empty());
}

// --- islands ---

// Shows figures for islands that supply wood, islands that supply money, and islands that other tribes hold.
void UIIslandRankInfo::Create(const TribeInst& tribe) {
  std::vector<const IslandInst*> occupied, with_wood, with_money;
  for (const IslandInst* island : tribe.IslandInstList()) {
    const TaskData* route = DataBank().TaskDB.Find(island->ProtoID);  // the route on which the island lies
    if (!route || island->Position >= route->RootStep) continue;  // leaves out the destination, the route's last step
    // The id of whoever holds the island instead of the player. 0: the player holds it himself. -1: not known yet, so
    // the island is not counted.
    const int occupant_id = island->TargetID;
    if (occupant_id > 0) {
      occupied.push_back(island);
    } else if (occupant_id == 0 && island->ProductID == CommonManager::WoodsProductID) {
      with_wood.push_back(island);
    } else if (occupant_id == 0 && island->ProductID == CommonManager::MoneyProductID) {
      with_money.push_back(island);
    }
  }
  ShowIslands(occupied, UILabelIslandNumsOccupied, UILabelIslandGradeOccupied);
  ShowIslands(with_wood, UILabelIslandNumsWoods, UILabelIslandGradeWoods);
  ShowIslands(with_money, UILabelIslandNumsMoney, UILabelIslandGradeMoney);
  SetText(UILabelWoods, HourlyTribute(with_wood));
  SetText(UILabelMoney, HourlyTribute(with_money));
  // Chooses an island that is probably easy to win, for OnClickGotoIsland.
  if (!occupied.empty()) m_easiest_island_id = std::ranges::min(occupied, {}, &IslandInst::TribeGrade)->ID;
}

// Opens the sea map at the island that Create has chosen.
void UIIslandRankInfo::OnClickGotoIsland() {
  if (!HomeManager::Instance || !UITaskBoard::Instance) return;
  HomeManager::Instance->ShowMap(MapType::None, 0);
  TaskBoard().MoveCameraToIsland(CameraMove::Glide, m_easiest_island_id);
}
