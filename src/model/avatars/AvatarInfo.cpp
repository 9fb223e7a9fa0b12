#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"

bool AvatarInfo::UpdateInst(AvatarInst& inst) {
  if (!inst.MyData() || !BaseInfo::UpdateInst(inst)) return false;
  inst.Convert1stTo2ndAttribs();
  return true;
}

bool AvatarInfo::RemoveInst(AvatarInst& inst, bool delete_db) {
  inst.ClearRelateObjList<AttribInst>(delete_db);
  inst.ClearRelateObjList<EquipInst>(delete_db);
  return BaseInfo::RemoveInst(inst, delete_db);
}

namespace {

// Teaches a new avatar its first skills: those in its table row for which it has enough stars, and further skills for
// its kind.
void LearnFirstSkills(AvatarInst& avatar, const AvatarData& row) {
  for (const int id : row.SkillIDs()) {
    if (id > 0) avatar.AddSkill(id, {.PutsIntoSlot = true, .IgnoresHomeGrade = true});
  }
  const auto* further_skills = DataBank().GetSkillListByAvatar(row.ID);
  if (!further_skills) return;
  for (const SkillData* skill : *further_skills) {
    const bool extends_other_skill = skill->ParentID != 0;
    if (!extends_other_skill && skill->NeedGrade <= avatar.Grade) avatar.AddSkill(skill->ID, {.PutsIntoSlot = true});
  }
}

}  // namespace

AvatarInst* AvatarInfo::GenerateTemporary(int proto_id, int grade) {
  return GenerateAvatarInst(proto_id, /*tribe_inst_id=*/0, grade, /*aname=*/"", /*permanent=*/false,
                            /*auto_push=*/false);
}

// Creates an avatar with its skills and equipment.
AvatarInst* AvatarInfo::GenerateAvatarInst(int proto_id, int tribe_inst_id, int default_grade, const std::string& aname,
                                           bool permanent, bool auto_push) {
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  if (!row) return nullptr;
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  // A tribe can have only one permanent avatar of each kind.
  if (tribe && permanent && tribe->FindAvatarInstByProtoID(proto_id)) return nullptr;

  AvatarInst* avatar = CreateNew(proto_id, tribe_inst_id);
  std::string name = CommonManager::CheckStringValidate(aname, 6);
  avatar->Name = name.empty() ? row->Name : name;
  avatar->Permanent = permanent && (!tribe || tribe->Permanent);
  avatar->Type = row->Type;
  avatar->Age = row->Age;
  avatar->AttType = row->AttType();
  avatar->Grade = std::max(default_grade, 1);
  avatar->Stars = row->Stars;
  avatar->Level = 0;
  avatar->HorseInstID = row->HorseID;
  avatar->Power = 500;
  avatar->CreateTimeOA = avatar->StartWorkTimeOA = avatar->LastUpdatePowerTimeOA = CommonManager::CurDateTimeOA();
  UpdateInst(*avatar);
  const bool becomes_chief = tribe && permanent && tribe->MasterInstID == 0 && avatar->Type == AvatarType::Hero;
  if (becomes_chief) {
    tribe->MasterInstID = avatar->ID;
    tribe->ChangeName(name, /*force=*/true);
  }

  LearnFirstSkills(*avatar, *row);
  for (const int id : row->EquipIDs()) {
    if (id > 0) EquipInfo::GenerateEquipInst(id, tribe_inst_id, avatar->ID);
  }
  if (avatar->Grade > 1) {  // the skills get the same grade as the avatar
    if (avatar->SkillGrades.size() < avatar->MySkillIDs.size()) {
      avatar->SkillGrades.assign(avatar->MySkillIDs.size(), avatar->Grade);
    }
    avatar->Convert1stTo2ndAttribs();
  }
  // CanLord marks the avatars that players can have. Of these, heroes and warriors join the tribe's formations, as long
  // as there are free places.
  if (tribe && avatar->Permanent && row->CanLord) tribe->TryAutoAddToPosition(*avatar);
  OnAvatarInstCreated(*avatar, auto_push);
  return avatar;
}
