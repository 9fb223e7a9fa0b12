#include "model/avatars/AvatarInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// The fighting values of an avatar, such as its hit points and its attack. They are the values of its grade plus a
// bonus (m_bonus) from:
// - its equipment,
// - its evolutions,
// - the items in its slots,
// - improvements of single values (AttribInst),
// - its four base attributes, such as strength.

namespace {

using Attrib = float SecondaryAttribs::*;

// The attributes of equipment that TotalEquipValues adds up.
constexpr Attrib AttribsOfEquipment[] = {
    &SecondaryAttribs::HP,        &SecondaryAttribs::HPRecover, &SecondaryAttribs::MP,
    &SecondaryAttribs::MPRecover, &SecondaryAttribs::Food,      &SecondaryAttribs::FoodRecover,
    &SecondaryAttribs::AttPhysx,  &SecondaryAttribs::AttMagic,  &SecondaryAttribs::DefPhysx,
    &SecondaryAttribs::DefMagic,  &SecondaryAttribs::MoveSpeed, &SecondaryAttribs::AttSpeed};
// The attributes that improve when an avatar is reborn.
constexpr Attrib AttribsOfRebirths[] = {&SecondaryAttribs::HP,       &SecondaryAttribs::AttPhysx,
                                        &SecondaryAttribs::AttMagic, &SecondaryAttribs::DefPhysx,
                                        &SecondaryAttribs::DefMagic, &SecondaryAttribs::DeDef};

// Calls visit(attribute) for each of the attributes in SecondaryAttribs.
template <class Visitor>
void ForEachAttrib(Visitor&& visit) {
  for (const Attrib attrib : AttribsOfEquipment) visit(attrib);
  visit(&SecondaryAttribs::DeDef);
  visit(&SecondaryAttribs::Cost);
}

// How many upgrades it takes to get from grade 1 to `grade`.
float UpgradesUpTo(int grade) { return static_cast<float>(grade) - 1; }

// Adds a gain from a table row. In these rows, a value of 0 or less means "no gain".
void AddIfPositive(float& value, float gain, float times = 1) {
  if (gain > 0) value += times * gain;
}

// Adds the gains of a table row. If it has gains for both physical and magic attacks, only the physical one counts.
void AddGains(SecondaryAttribs& values, const SecondaryAttribs& gains, float times = 1) {
  ForEachAttrib([&](Attrib attrib) {
    const bool is_ignored = attrib == &SecondaryAttribs::AttMagic && gains.AttPhysx > 0;
    if (!is_ignored) AddIfPositive(values.*attrib, gains.*attrib, times);
  });
}

// Adds the gains of an item that the player has put into one of a warrior's slots.
void AddGains(SecondaryAttribs& values, const ProductData& item) {
  AddIfPositive(values.HP, item.HP);
  AddIfPositive(values.AttPhysx, item.AttPhysx);
  AddIfPositive(values.AttMagic, item.AttMagic);
  AddIfPositive(values.DefPhysx, item.DefPhysx);
  AddIfPositive(values.DefMagic, item.DefMagic);
  AddIfPositive(values.MoveSpeed, item.MoveSpeed);
  AddIfPositive(values.AttSpeed, item.AttSpeed);
  AddIfPositive(values.DeDef, item.DeDef);
}

float ValueOf(const std::array<float, 4>& values, AttribType atype) {
  return atype >= 0 && atype < 4 ? values[static_cast<std::size_t>(atype)] : 0;
}

const RoleGradeGrowthData* GrowthRow(int id) { return id > 0 ? DataBank().RoleGradeGrowthDB.Find(id) : nullptr; }

}  // namespace

const AvatarData* AvatarInst::MyData() const { return DataBank().AvatarDB.Find(ProtoID); }
AvatarType AvatarInst::MyType() const { return AvatarType(Type); }

TribeInst* AvatarInst::GetOwnerTribeInst() const {
  TribeInst* tribe = MyTribeInst();
  TribeInst* parent = tribe ? tribe->ParentTribeInst() : nullptr;
  return parent ? parent : tribe;
}

std::vector<EquipInst*> AvatarInst::EquipInstList() const { return GetRelateObjList<EquipInst>(); }
std::vector<AttribInst*> AvatarInst::AttribInstList() const { return GetRelateObjList<AttribInst>(); }

EquipInst* AvatarInst::PieceInSlot(int slot) const {
  constexpr int FullSet = 6;  // if a piece is missing, the indices in the list are not the slots
  const std::vector<EquipInst*> pieces = EquipInstList();
  return pieces.size() == FullSet && slot >= 0 && slot < FullSet ? pieces[static_cast<std::size_t>(slot)] : nullptr;
}

float AvatarInst::GetAttribInstValue(AttribType atype) const {
  const AttribInst* attrib = GetRelateObjByProtoID<AttribInst>(atype);
  return attrib ? attrib->AttValue : 0;
}

void AvatarInst::AddAttribInstValueByOrder(AttribType atype, float avalue) {
  if (AttribInst* attrib = GetRelateObjByProtoID<AttribInst>(atype)) {
    attrib->AddValue(avalue);
  } else {
    AttribInfo::GenerateAttribInst(TribeInstID, ID, atype, avalue);
  }
}

const RoleStarGrowthData* AvatarInst::GetStarGrowthData(int stars) const {
  return stars > 0 ? DataBank().GetRoleStarData(ProtoID, stars) : nullptr;
}

int AvatarInst::GrowthIDOfStars(int stars) const {
  const RoleStarGrowthData* star = GetStarGrowthData(stars);
  if (star && star->NextGradeGrowthID > 0) return star->NextGradeGrowthID;
  const AvatarData* row = MyData();
  return row ? row->GradeGrowthID : 0;
}
int AvatarInst::CurGradeGrowthID() const { return GrowthIDOfStars(Stars); }
int AvatarInst::CurGradeGrowthIDMax() const { return GrowthIDOfStars(MaxStars); }
const RoleGradeGrowthData* AvatarInst::GradeGrowthData() const { return GrowthRow(CurGradeGrowthID()); }
const RoleGradeGrowthData* AvatarInst::GradeGrowthDataMax() const { return GrowthRow(CurGradeGrowthIDMax()); }

// The avatar's fighting values at a grade, without the bonus from equipment, items and so on (m_bonus). `growth_id` is
// the id of the table row that says how much each upgrade adds.
SecondaryAttribs AvatarInst::GetAttribsDataByGrade(int grade, int growth_id, int rebirths) const {
  const AvatarData* row = MyData();
  if (!row) return {};
  SecondaryAttribs values = *row;
  const RoleGradeGrowthData* growth = GrowthRow(growth_id);
  if (!growth) return values;
  const float upgrades = UpgradesUpTo(grade);
  ForEachAttrib([&](Attrib attrib) {
    const bool is_growing = values.*attrib > 0;  // an attribute that is 0 at grade 1 does not grow
    if (is_growing) values.*attrib += growth->*attrib * upgrades;
  });
  if (rebirths > 0) AddRebirths(values, upgrades, rebirths);
  return values;
}

// Adds what the avatar has gained by being reborn.
void AvatarInst::AddRebirths(SecondaryAttribs& values, float upgrades, int rebirths) const {
  const RoleGradeGrowthData* growth = GradeGrowthDataMax();
  if (!growth) return;
  for (const Attrib attrib : AttribsOfRebirths) {
    values.*attrib += growth->*attrib * upgrades * static_cast<float>(rebirths);
  }
}

// The fighting values of the current grade, without the bonus from equipment, items and so on (m_bonus). They are
// computed again only if a field has changed on which they depend.
const SecondaryAttribs& AvatarInst::CurGradeAttribsData() const {
  const GradeKey key{ProtoID, Grade, Stars, Age};
  if (key != m_grade_key) {
    m_grade_attribs = GetAttribsDataByGrade(Grade, CurGradeGrowthID(), Age);
    m_grade_key = key;
  }
  return m_grade_attribs;
}

float AvatarInst::GetGradeGrowthByAttribType(AttribType atype) const {
  const AvatarData* row = MyData();
  const float value = row ? row->Get1stAttribValueByType(atype) : 0;
  const RoleGradeGrowthData* growth = Grade >= 2 ? GradeGrowthData() : nullptr;
  return growth ? value + growth->Get1stAttribValueByType(atype) * static_cast<float>(Grade) : value;
}

float AvatarInst::GetPointGrowthValue(AttribType atype) const { return ValueOf(PointGrowthAttribs, atype); }

float AvatarInst::GetAttribValueByType(AttribType atype) const {
  return GetGradeGrowthByAttribType(atype) + ValueOf(AttribGrowthPoint, atype) + GetPointGrowthValue(atype);
}

// Computes what the avatar's attributes, items, evolutions and equipment add to its fighting values.
void AvatarInst::Convert1stTo2ndAttribs() {
  m_bonus = {};
  AddImprovedAttribs();
  AddItemsInSlots();
  AddEvolutions();
  AddBaseAttribs();
  // The equipment comes last, because it raises the sum of everything else by a percentage.
  ForEachChild<EquipInst>([this](const EquipInst& piece) { AddPercentageOf(piece); });
}

void AvatarInst::AddItemsInSlots() {
  for (const int id : ProductIDs) {
    const ProductData* item = id > 0 ? DataBank().GetProductData(id) : nullptr;
    if (item) AddGains(m_bonus, *item);
  }
}

// Converts the avatar's four base attributes, such as strength, into fighting values.
void AvatarInst::AddBaseAttribs() {
  for (const AttribType atype : {AttribType::Physx, AttribType::Stength, AttribType::Intel, AttribType::Agile}) {
    const RoleAttribExchangeData* exchange = DataBank().RoleAttribExchangeDB.Find(atype);
    if (exchange) AddGains(m_bonus, *exchange, GetAttribValueByType(atype));
  }
}

// Copies the improvements of the avatar's attributes into its bonus (m_bonus).
void AvatarInst::AddImprovedAttribs() {
  m_bonus.Food = GetAttribInstValue(AttribType::Food);
  m_bonus.FoodRecover = GetAttribInstValue(AttribType::FoodRecover);
  m_bonus.HP = GetAttribInstValue(AttribType::HP);
  m_bonus.HPRecover = GetAttribInstValue(AttribType::HPGrowth);  // HPGrowth makes HP recover faster
  m_bonus.MP = GetAttribInstValue(AttribType::MP);
  m_bonus.MPRecover = GetAttribInstValue(AttribType::MPRecover);
  m_bonus.MoveSpeed = GetAttribInstValue(AttribType::MoveSpeed);
  m_bonus.AttSpeed = GetAttribInstValue(AttribType::AttSpeed);
  m_bonus.AttPhysx = GetAttribInstValue(AttribType::AttPhysx);
  m_bonus.AttMagic = GetAttribInstValue(AttribType::AttMagic);
  m_bonus.DefPhysx = GetAttribInstValue(AttribType::DefPhysx);
  m_bonus.DefMagic = GetAttribInstValue(AttribType::DefMagic);
  m_bonus.DeDef = GetAttribInstValue(AttribType::DeDef);
}

// Each evolution can raise some of the avatar's fighting values, such as its attack. Adds the gains of all its
// evolutions so far to its bonus (m_bonus).
void AvatarInst::AddEvolutions() {
  const AvatarData* row = MyData();
  if (!row || row->EvolutionID <= 0) return;
  int last_evolution = 0;
  for (const RoleEvolutionData& each : DataBank().GetRoleEvolutionDataList(row->EvolutionID)) {
    last_evolution = std::max(last_evolution, each.Level);
  }
  // Level is the number of the avatar's evolutions. A server may send more than the table has.
  const int evolutions = std::min(Level, last_evolution);
  for (int number = 1; number <= evolutions; ++number) {
    const RoleEvolutionData* evolution = DataBank().GetRoleEvolutionData(row->EvolutionID, number);
    if (evolution) AddGains(m_bonus, *evolution);
  }
}

// Each piece of equipment, except tools and carried goods, raises one fighting value by a percentage.
void AvatarInst::AddPercentageOf(const EquipInst& piece) {
  const EquipData* row = piece.MyData();
  if (!row) return;
  const auto grade = static_cast<float>(piece.Grade);
  const float gain = grade / 1000;
  const float gain_of_watch = grade / 5000;
  switch (row->MyType()) {
    case EquipType::Body:
      m_bonus.DefPhysx += CurDefPhysx() * gain;
      break;
    case EquipType::Hair:
      m_bonus.HP += CurHP() * gain;
      break;
    case EquipType::Weapon:
      m_bonus.AttPhysx += CurAttPhysx() * gain;
      break;
    case EquipType::Ring:
      m_bonus.AttMagic += CurAttMagic() * gain;
      break;
    case EquipType::Necklase:
      m_bonus.DefMagic += CurDefMagic() * gain;
      break;
    case EquipType::Watch:
      m_bonus.DeDef += CurDeDef() * gain_of_watch;  // DeDef lowers the defence of the avatar's targets
      break;
    default:
      break;
  }
}

float AvatarInst::CurHP() const { return CurGradeAttribsData().HP + m_bonus.HP; }
float AvatarInst::CurMP() const { return CurGradeAttribsData().MP + m_bonus.MP; }
float AvatarInst::MaxFood() const { return CurGradeAttribsData().Food + m_bonus.Food; }
float AvatarInst::CurFoodRecover() const { return CurGradeAttribsData().FoodRecover + m_bonus.FoodRecover; }
float AvatarInst::CurHPRecover() const { return CurGradeAttribsData().HPRecover + m_bonus.HPRecover; }
float AvatarInst::CurMPRecover() const { return CurGradeAttribsData().MPRecover + m_bonus.MPRecover; }
float AvatarInst::CurAttSpeed() const { return CurGradeAttribsData().AttSpeed + m_bonus.AttSpeed; }
float AvatarInst::CurMoveSpeed() const { return CurGradeAttribsData().MoveSpeed + m_bonus.MoveSpeed; }
float AvatarInst::CurDefPhysx() const { return CurGradeAttribsData().DefPhysx + m_bonus.DefPhysx; }
float AvatarInst::CurDefMagic() const { return CurGradeAttribsData().DefMagic + m_bonus.DefMagic; }
float AvatarInst::CurDeDef() const { return CurGradeAttribsData().DeDef + m_bonus.DeDef; }
int AvatarInst::CurCost() const { return CeilToInt(CurGradeAttribsData().Cost); }

// An avatar whose grade gives it no physical attack gets no bonus for this attack either. The same holds for the magic
// attack.
float AvatarInst::CurAttPhysx() const {
  const float value = CurGradeAttribsData().AttPhysx;
  return value > 0 ? value + m_bonus.AttPhysx : value;
}
float AvatarInst::CurAttMagic() const {
  const float value = CurGradeAttribsData().AttMagic;
  return value > 0 ? value + m_bonus.AttMagic : value;
}

bool AvatarInst::HasPhysicalAttack() const {
  const AvatarData* row = MyData();
  return row && row->AttPhysx > 0;
}
float AvatarInst::CurAttack() const {
  const SecondaryAttribs& values = CurGradeAttribsData();
  return (HasPhysicalAttack() ? values.AttPhysx : values.AttMagic) +
         (values.AttPhysx > 0 ? m_bonus.AttPhysx : m_bonus.AttMagic);
}
float AvatarInst::CurAttackEX() const { return HasPhysicalAttack() ? m_bonus.AttPhysx : m_bonus.AttMagic; }

// Adds up the attributes that the avatar's pieces of equipment have at their present grades.
SecondaryAttribs AvatarInst::TotalEquipValues() const {
  SecondaryAttribs total;
  ForEachChild<EquipInst>([&](const EquipInst& piece) {
    const EquipData* row = piece.MyData();
    if (!row || row->GradeGrowthID <= 0) return;  // a piece that cannot grow does not count
    const EquipGradeGrowthData* growth = DataBank().GetEquipGradeGrowthData(row->GradeGrowthID);
    if (!growth) return;
    for (const Attrib attrib : AttribsOfEquipment) {
      total.*attrib += row->*attrib + growth->*attrib * UpgradesUpTo(piece.Grade);
    }
  });
  return total;
}

int AvatarInst::TotalBattlePoint() const { return GetBattlePoint(CurHP(), CurAttPhysx(), CurAttMagic()); }

// Returns one number for the avatar's strength, by which players compare avatars.
int AvatarInst::GetBattlePoint(float cur_hp, float cur_attphysx, float cur_attmagic) const {
  const AvatarData* row = MyData();
  if (!row) return 0;
  const SecondaryAttribs equipment = TotalEquipValues();  // not included in the parameters
  const float strength = cur_attphysx + cur_attmagic + equipment.AttPhysx + equipment.AttMagic + cur_hp + equipment.HP;
  const auto group_size = static_cast<float>(row->Space);  // how many avatars of this kind enter a battle at once
  // If a warrior costs little food in battle (Cost), the result is higher, because the player can afford more such
  // warriors.
  const float cheapness = row->Cost > 0 ? 10 / row->Cost : 0;
  return CeilToInt(strength * group_size * (cheapness + 1) * 0.5f);  // with a Cost of 10, the last two factors make 1
}

int AvatarInst::MaxPower() const {
  if (Type != AvatarType::Boss) return CommonManager::MyCommonData().MaxTribePower;
  const AvatarData* row = MyData();
  return row ? ToInt(row->Cost) : 0;
}

float AvatarInst::MissingShareOfPower(int power) const {
  const int max_power = MaxPower();
  return max_power > 0 ? 1 - static_cast<float>(power) / static_cast<float>(max_power) : 0;
}

// The avatar's food cost with a surcharge if `power` is below its maximum. Battles take CurCost, without a surcharge.
int AvatarInst::GetActualCost(int power) const {
  return std::max(FloorToInt(static_cast<float>(CurCost()) * (MissingShareOfPower(power) * 3 + 1)), 0);
}
