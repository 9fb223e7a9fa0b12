#include "model/avatars/EquipInst.h"

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/EquipRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

const EquipData* EquipInst::MyData() const { return DataBank().GetEquipData(ProtoID); }
EquipType EquipInst::MyType() const { return EquipType(Type); }
AvatarInst* EquipInst::MyAvatarInst() const { return LookUpOwner<AvatarInst>(RoleInstID); }

BaseInst* EquipInst::SecondParent() const {
  const EquipData* row = MyData();
  AvatarInst* wearer = MyAvatarInst();
  if (!row || !wearer) return nullptr;
  // Pieces that are made for the chief fit every avatar.
  const bool fits =
      row->AvatarID <= 0 || row->AvatarID == CommonManager::ChiefProtoID || row->AvatarID == wearer->ProtoID;
  return fits ? wearer : nullptr;
}

// The price of the upgrade from `grade` - 1 to `grade`, or nullopt if there is no such upgrade.
std::optional<ProductStack> EquipInst::PriceOfGrade(int grade) const {
  const EquipData* row = MyData();
  if (!row) return std::nullopt;
  for (const EquipGradeExpData& step : DataBank().GetEquipGradeExpDataList(row->GradeExpID)) {
    if (step.NextGrade == grade) return ProductStack{step.ResourceID1, step.ResourceNum1};
  }
  return std::nullopt;
}

std::optional<ProductStack> EquipInst::GetUpgradeResource() const { return PriceOfGrade(AddSaturating(Grade, 1)); }

// Adds up the prices of all upgrades that are possible now. Includes the first upgrade even if it is not possible.
std::optional<ProductStack> EquipInst::GetTopUpgradeResource() const {
  const AvatarInst* wearer = MyAvatarInst();
  const TribeInst* tribe = MyTribeInst();
  std::optional<ProductStack> total = GetUpgradeResource();  // the first upgrade
  if (!total || !wearer || !tribe) return total;
  const int second_grade = AddSaturating(Grade, 2);
  for (int grade = second_grade; grade <= wearer->Grade; ++grade) {
    const std::optional<ProductStack> upgrade = PriceOfGrade(grade);
    if (!upgrade || upgrade->ProtoID != total->ProtoID) break;  // the returned price can contain only one product
    const ProductStack new_total{total->ProtoID, AddSaturating(total->Count, upgrade->Count)};
    const bool can_pay = tribe->ValidStorage(new_total);
    if (!can_pay) break;
    total = new_total;
  }
  return total;
}

bool EquipInst::CanUpgrade(PayWith pay_with) const {
  const AvatarInst* wearer = MyAvatarInst();
  if (wearer && Grade >= wearer->Grade) return false;
  const TribeInst* tribe = pay_with == PayWith::Goods ? MyTribeInst() : nullptr;
  const std::optional<ProductStack> price = tribe ? GetUpgradeResource() : std::nullopt;
  return !price || tribe->ValidStorage(*price);
}

bool EquipInst::PayUpgrade(PayWith pay_with) {
  const std::optional<ProductStack> price = GetUpgradeResource();
  if (!price || price->Count <= 0) return false;
  TribeInst* tribe = MyTribeInst();
  return !tribe || tribe->Pay({*price}, pay_with, DiamondEventType::AvatarEquipUpdate);
}

// Upgrades the piece by one grade, or with `to_top` as often as the wearer's grade allows and the tribe can pay.
// Returns false if no upgrade was possible.
bool EquipInst::Upgrade(PayWith pay_with, bool to_top) {
  AvatarInst* wearer = MyAvatarInst();
  const int old_grade = Grade;
  const int target_grade = to_top && wearer ? wearer->Grade : Grade + 1;
  while (Grade < target_grade) {
    const bool is_paid = CanUpgrade(pay_with) && PayUpgrade(pay_with);
    if (!is_paid) break;
    ++Grade;
  }
  if (Grade == old_grade) return false;
  if (wearer) wearer->Convert1stTo2ndAttribs();  // updates the wearer's fighting values
  // Equipment that exists only for a preview or one battle (Permanent is false) does not raise this event.
  if (Permanent) EquipInfo::OnEquipInstUpgrade(*this);
  UpdateToDB();
  return true;
}

ProductStack EquipInst::GetForgePrice() const {
  constexpr int ForgeStoneProductID = 53, StonesForAGrade = 100;
  return {ForgeStoneProductID, MultiplySaturating(Grade, StonesForAGrade)};
}

// Upgrades a warrior's piece of equipment. At each hundredth grade, the piece turns into the next kind.
void EquipInst::Forge() {
  constexpr int GradesOfARow = 100;
  Grade = AddSaturating(Grade, 1);
  if (Grade % GradesOfARow == 0) ProtoID = AddSaturating(ProtoID, 1);
}

const EquipEvolutionData* EquipInst::GetEvolutionData() const { return DataBank().GetEquipEvolutionData(ProtoID); }

// Whether this equipment can evolve. With PayWith::Goods, the tribe must also have the necessary goods.
bool EquipInst::CanEvolution(PayWith pay_with) const {
  const EquipEvolutionData* next = GetEvolutionData();
  if (!next || Grade < next->NeedGrade) return false;
  if (pay_with == PayWith::GoodsAndDiamonds) return true;
  const AvatarInst* wearer = MyAvatarInst();
  const TribeInst* tribe = wearer ? wearer->MyTribeInst() : nullptr;
  return tribe && tribe->ValidStorage(next->NeedResources());
}

// Evolves this equipment into the next kind, and pays the price.
bool EquipInst::Evolution(PayWith pay_with) {
  const EquipEvolutionData* next = GetEvolutionData();
  if (!next || Grade < next->NeedGrade) return false;
  TribeInst* tribe = MyTribeInst();
  if (tribe && !tribe->Pay(next->NeedResources(), pay_with, DiamondEventType::AvatarEquipEvolution)) {
    return false;
  }
  ProtoID = next->NextEquipID;
  AvatarInst* wearer = MyAvatarInst();
  if (wearer) wearer->Convert1stTo2ndAttribs();  // updates the wearer's fighting values
  // Equipment that exists only for a preview or one battle (Permanent is false) does not raise this event.
  if (Permanent) EquipInfo::OnEquipInstEvolution(*this);
  UpdateToDB();
  if (wearer && wearer->Type == AvatarType::Hero) {
    ShareInfo::ShareAchievement(TribeInstID, ShareType::EquipEvolution, ProtoID);
  }
  return true;
}

// Creates a piece of equipment for an avatar (`role_inst_id`).
EquipInst* EquipInfo::GenerateEquipInst(int equip_id, int tribe_id, int role_inst_id) {
  EquipInst* piece = CreateNew(equip_id, tribe_id);
  piece->RoleInstID = role_inst_id;
  if (const AvatarInst* wearer = piece->MyAvatarInst()) piece->Permanent = wearer->Permanent;
  if (const EquipData* row = piece->MyData()) piece->Type = row->Type;
  piece->UpdateToDB();
  UpdateInst(*piece);
  return piece;
}

std::vector<EquipInst*> EquipInfo::GetEquipInstsByEquipID(int avatar_inst_id, int equip_id) {
  const AvatarInst* wearer = AvatarInfo::GetInst(avatar_inst_id);
  return wearer ? wearer->GetRelateObjListByProtoID<EquipInst>(equip_id) : std::vector<EquipInst*>();
}

AttribType AttribInst::MyAttType() const { return AttribType(ProtoID); }
AvatarInst* AttribInst::MyAvatarInst() const { return LookUpOwner<AvatarInst>(RoleInstID); }
BaseInst* AttribInst::SecondParent() const { return MyAvatarInst(); }

void AttribInst::AddValue(float value) {
  AttValue += value;
  UpdateToDB();
}

// Creates the record of an attribute that an avatar improves for the first time.
AttribInst* AttribInfo::GenerateAttribInst(int tribe_inst_id, int avatar_inst_id, AttribType att_type, float avalue) {
  AttribInst* attrib = CreateNew(att_type, tribe_inst_id);
  attrib->RoleInstID = avatar_inst_id;
  attrib->AttValue = avalue;
  if (const AvatarInst* avatar = attrib->MyAvatarInst()) attrib->Permanent = avatar->Permanent;
  attrib->UpdateToDB();
  UpdateInst(*attrib);
  return attrib;
}
