#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/outfit/Equip.h"
#include "scene/avatars/outfit/Horse.h"
#include "scene/avatars/outfit/Product.h"

// What an avatar rides, wears and carries.

namespace {

void AttachTo(SceneObject& object, SceneObject& point) {
  object.SetParent(&point);
  object.Position = {};
  object.Rotation = 0;
  object.Scale = {1, 1, 1};
}

// Returns null if the horse's template is missing, or has no place for a rider.
Horse* CreateHorseFor(Avatar& rider, const HorseData& row) {
  const SceneObject* original = CommonNetwork::LoadResource(ResourceType::Horse, row.PrefabName);
  SceneObject* created = CreateFrom(original, &rider.Object());
  Horse* horse = created ? created->Get<Horse>() : nullptr;
  if (horse) horse->Create(rider, row.ID);
  if (horse && horse->RidePoint) return horse;
  if (created) created->Destroy();
  return nullptr;
}

}  // namespace

// Adds a picture to the model. It gets the draw order of the body.
void Avatar::AddPart(Renderer& part) {
  if (!CurMeshRenders().empty() && CurMeshRenders().front()) part.RenderQueue = CurMeshRenders().front()->RenderQueue;
  AddMeshRender(part);
}

// --- horse ---

// Puts the avatar on a horse, and gives it the horse's skill.
void Avatar::UpdateHorse(int horse_id) {
  const HorseData* row = horse_id > 0 ? DataBank().HorseDB.Find(horse_id) : nullptr;
  Horse* horse = row ? CreateHorseFor(*this, *row) : nullptr;
  if (!horse) return;
  ClearHorse();
  m_cur_horse = horse;
  AttachHorseModel();
  AddSkillAndLog(row->SkillID, /*success_text=*/"UpdateHorse skill.OwnerAvatar == this",
                 /*error_text=*/"UpdateHorse skill.OwnerAvatar != this");

  const bool is_new = !CurLiveStateMachine.CurState();
  if (is_new || IsDead()) return;  // ResetState calls UseInternalSkills when a life begins
  UseInternalSkills();
  if (BattleManager::Instance && !OnlyForDisp) BattleManager::Instance->ShowSkillsOf(*this);
}

// Adds the horse's model to that of the avatar. The horse starts with the avatar's present animation and speed.
void Avatar::AttachHorseModel() {
  AttachTo(*m_cur_horse->CurBaseMeshObj(), *GetModelRoot());
  for (const Ref<Renderer>& part : m_cur_horse->CurMeshRenders()) AddPart(*part);
  PlaceBody();
  m_cur_horse->ChangeAnimSpeed(CurAnimSpeed());
  m_cur_horse->PlayAnimation(CurAnimName());
  UpdateMeshColor();
}

// Removes the horse, its skill and the buffs of that skill.
void Avatar::ClearHorse() {
  Horse* horse = m_cur_horse.Get();
  if (!horse) return;
  m_cur_horse = nullptr;
  PlaceBody();  // puts the body on the ground
  const HorseData* row = horse->MyData();
  if (const SkillData* skill = row ? DataBank().GetSkillData(row->SkillID) : nullptr) {
    for (const int buff_id : skill->BuffIDs()) RemoveBuff(buff_id);
    RemoveSkillByID(skill->ID);
  }
  horse->ClearMesh();
  horse->Object().Destroy();
  DropLostMeshRenders();  // the horse's pictures were also part of the avatar's model
}

// Puts the body on the horse, or on the ground if there is none. Riders have no shadow of their own.
void Avatar::PlaceBody() {
  SceneObject* body = CurBaseMeshObj();
  if (!body) return;
  body->SetParent(m_cur_horse ? m_cur_horse->RidePoint.Get() : GetModelRoot());
  if (SceneObject* shadow = body->FindBelow("Shadow")) shadow->Show(!m_cur_horse);
  if (!OnlyForDisp) ScaleModelRoot(*GetModelRoot(), m_cur_horse ? m_cur_horse->OrgScaleValue : OrgScaleValue);
}

// --- equipment ---

Equip* Avatar::GetEquipByType(EquipType etype) const {
  for (const Ref<Equip>& each : m_cur_equip_list) {
    if (each && each->MyType == etype) return each.Get();
  }
  return nullptr;
}

// Replaces the avatar's equipment of this type. If the template is no equipment, only takes off the old piece and
// returns null.
Equip* Avatar::AttachEquipByPrefab(const SceneObject* prefab, EquipType etype, int inst_id) {
  RemoveEquip(etype);
  const bool is_equipment = prefab && prefab->Get<Equip>();
  Equip* equip = is_equipment ? CreateFrom(prefab, &Object())->Get<Equip>() : nullptr;
  if (!equip) return nullptr;
  equip->Create(*this, inst_id, etype);
  if (equip->CurMeshObj()) AttachEquipModel(*equip);
  m_cur_equip_list.push_back(equip);
  OnAvatarAttachEquip(*this, *equip);
  return equip;
}

// Adds the model of the equipment to that of the avatar. Armour replaces parts of the body.
void Avatar::AttachEquipModel(Equip& equip) {
  if (equip.MyType == EquipType::Body) {
    ReplaceBodyParts(equip);
  } else if (SceneObject* point = AttachPointFor(equip.MyType)) {
    AttachTo(*equip.CurMeshObj(), *point);
    for (const Ref<Renderer>& part : equip.CurMeshRenders()) AddPart(*part);
  }
  equip.Object().Show(false);  // hides the rest; attached parts now belong to the avatar
  UpdateMeshColor();
}

// Puts on armour. Each part of the armour replaces the part of the body that has the same name.
void Avatar::ReplaceBodyParts(Equip& equip) {
  for (const Ref<Renderer>& armour : equip.CurMeshRenders()) {
    SceneObject* body_part = CurBaseMeshObj() ? CurBaseMeshObj()->FindBelow(armour->Object().Name()) : nullptr;
    Renderer* replaced = body_part ? body_part->Get<Renderer>() : nullptr;
    if (!replaced) continue;
    replaced->SetOn(false);
    equip.Replaced.push_back(replaced);  // shown again when the armour is taken off
    AttachTo(armour->Object(), *body_part);
    AddPart(*armour);
  }
}

SceneObject* Avatar::AttachPointFor(EquipType etype) const {
  if (etype == EquipType::Hair && HeadPoint) return HeadPoint.Get();
  if (etype == EquipType::WorkTool && ToolPoint) return ToolPoint.Get();
  if (etype == EquipType::CarryGoods && CarryPoint) return CarryPoint.Get();
  return WeaponPoint.Get();
}

void Avatar::RemoveEquip(EquipType etype) {
  Equip* equip = GetEquipByType(etype);
  if (!equip) return;
  std::erase(m_cur_equip_list, equip);
  equip->TakeOff();
  DropLostMeshRenders();
}

void Avatar::ClearEquips() {
  if (m_cur_equip_list.empty()) return;
  for (const Ref<Equip>& each : std::exchange(m_cur_equip_list, {})) {
    if (each) each->TakeOff();
  }
  DropLostMeshRenders();
}

void Avatar::UpdateProductTool(int product_id) {
  const Product* product = Product::Find(product_id);
  if (product && product->PrefabWorkTool) {
    AttachEquipByPrefab(product->PrefabWorkTool.Original(), EquipType::WorkTool);
  }
}

// --- looks that depend on the grade ---

// Gives the avatar the equipment and the pictures that belong to its grade.
void Avatar::UpdateModelsByGrowth() {
  const RoleGradeExpData* row =
      m_local_data ? DataBank().GetRoleGradeExp(m_local_data->GradeExpID, m_growth.Grade) : nullptr;
  if (!row) return;
  if (row->EquipID > 0) AttachGradeEquip(row->EquipID);
  if (row->TextureIndex >= 1 && row->TextureIndex <= std::ssize(UpgradeTextureList)) {
    ApplyGradeTexture(UpgradeTextureList[static_cast<std::size_t>(row->TextureIndex - 1)]);
  }
}

// Puts on the equipment that belongs to the avatar's grade. Some equipment replaces the whole body.
void Avatar::AttachGradeEquip(int equip_id) {
  const EquipData* row = DataBank().GetEquipData(equip_id);
  const SceneObject* prefab = row ? CommonNetwork::LoadResource(ResourceType::Equip, row->PrefabName) : nullptr;
  const Equip* equip = prefab ? prefab->Get<Equip>() : nullptr;
  if (!equip) return;
  const bool is_whole_body = equip->ExchangeBody;
  if (is_whole_body) {
    BuildBody(equip->PrefabMesh.Original(), /*calc_bounds=*/false);
  } else {
    AttachEquipByPrefab(prefab, row->MyType());
  }
}

// Loads the picture `name`. It replaces those pictures of the model that share the first four letters of its name.
void Avatar::ApplyGradeTexture(const std::string& name) {
  constexpr std::size_t PrefixLength = 4;
  const Picture picture = Picture::Load(name);
  if (picture.Name().size() < PrefixLength) return;
  const auto prefix = picture.Name().substr(0, PrefixLength);
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (each && each->MainTexture.Name().starts_with(prefix)) each->MainTexture = picture;
  }
}
