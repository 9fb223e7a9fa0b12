#include <algorithm>
#include <ranges>

#include "data/Indexes.h"

namespace {

// All avatars of this type that players can have.
LocalData::Rows<AvatarData> PlayableAvatars(const LocalData::Map<AvatarData>& avatars, AvatarType type) {
  LocalData::Rows<AvatarData> playable;
  for (const auto& [id, avatar] : avatars) {
    if (avatar.CanLord && avatar.Type == type) playable.push_back(&avatar);
  }
  return playable;
}

}  // namespace

const LocalData::Rows<AvatarData>& LocalData::WarriorDataList() {
  auto& warriors = m_indexes->Warriors;
  if (!warriors) {
    warriors = PlayableAvatars(AvatarDB, AvatarType::Warrior);
    std::ranges::stable_sort(*warriors, CompareAvatarByCost);
  }
  return *warriors;
}

const LocalData::Rows<AvatarData>& LocalData::BossDataList() {
  auto& bosses = m_indexes->Bosses;
  if (!bosses) {
    bosses = PlayableAvatars(AvatarDB, AvatarType::Boss);
    std::ranges::stable_sort(*bosses, CompareAvatarByGrade);
  }
  return *bosses;
}

// Returns which avatars can reach new grades once the training building has this grade. The key is the avatar's ID, and
// the value is the first of its new grades.
KeyedTable<int> LocalData::GetAvatarGradeByBuildingGrade(AvatarType atype, int building_grade) {
  KeyedTable<int> new_grades;
  for (const AvatarData* avatar : PlayableAvatars(AvatarDB, atype)) {
    const List<RoleGradeExpData>& upgrades = GetRoleGradeExpDataList(avatar->GradeExpID);
    const auto unlocked = std::ranges::find_if(upgrades, [&](const RoleGradeExpData& upgrade) {
      const bool is_upgrade = upgrade.NextGrade > 1;  // 1 is the lowest grade
      return is_upgrade && upgrade.BuildingGrade == building_grade;
    });
    if (unlocked != upgrades.end()) new_grades.FindOrAdd(avatar->ID) = unlocked->NextGrade;
  }
  return new_grades;
}

const LocalData::Rows<SkillData>* LocalData::GetSkillListByAvatar(int avatar_id) {
  if (avatar_id <= 0) return nullptr;
  return IndexBy(m_indexes->SkillsByAvatar, SkillDB, &SkillData::AvatarID).Find(avatar_id);
}

const LocalData::Rows<SkillData>* LocalData::GetSkillListByParent(int parent_id) {
  if (parent_id <= 0) return nullptr;
  return IndexBy(m_indexes->SkillsByParent, SkillDB, &SkillData::ParentID).Find(parent_id);
}

// Returns the rows of all tribes of this type, sorted by grade.
const LocalData::Rows<TribeData>& LocalData::GetTribesByType(TribeType ttype) {
  auto& index = m_indexes->TribesByType;
  if (!index) {
    for (auto& [type, tribes] : IndexBy(index, TribeDB, &TribeData::Type)) {
      std::ranges::stable_sort(tribes, CompareTribeDataByGrade);
    }
  }
  return index->FindOrAdd(ttype);
}

LocalData::Rows<TribeData> LocalData::GetTribesByBindID(int bind_id, TribeType ttype) {
  Rows<TribeData> tribes;
  for (const TribeData* tribe : GetTribesByType(ttype)) {
    if (tribe->BindID == bind_id) tribes.push_back(tribe);
  }
  return tribes;
}

LocalData::Rows<TribeData> LocalData::GetTribesByTypeAndStar(TribeType ttype, int star) {
  Rows<TribeData> tribes;
  for (const TribeData* tribe : GetTribesByType(ttype) | std::views::reverse) {
    if (tribe->StarGrade == star) tribes.push_back(tribe);
  }
  return tribes;
}

// Returns which secondary attributes one point of a primary attribute adds, and how much of each.
std::vector<std::pair<AttribType, float>> LocalData::GetAttribExchangeData(AttribType atribe_type) const {
  // Here, Crit means the chance that a skill is used.
  if (atribe_type == AttribType::Intel) return {{AttribType::Crit, MyCommonData().IntelToSkillChance}};
  std::vector<std::pair<AttribType, float>> values;
  const RoleAttribExchangeData* row = RoleAttribExchangeDB.Find(atribe_type);
  if (!row) return values;
  using enum AttribType::Values;
  for (AttribType type : {AttPhysx, AttMagic, DefPhysx, DefMagic, AttSpeed, Food, FoodRecover, AttribType::HP,
                          HPRecover, MoveSpeed, MP, MPRecover}) {
    const float value = row->GetAttribValueByType(type);
    if (value > 0) values.emplace_back(type, value);
  }
  return values;
}

bool LocalData::CompareAvatarByCost(const AvatarData* a0, const AvatarData* a1) { return a0->Cost < a1->Cost; }
bool LocalData::CompareAvatarByGrade(const AvatarData* a0, const AvatarData* a1) { return a0->Grade < a1->Grade; }
bool LocalData::CompareTribeDataByGrade(const TribeData* tdata0, const TribeData* tdata1) {
  return tdata0->Grade < tdata1->Grade;
}
