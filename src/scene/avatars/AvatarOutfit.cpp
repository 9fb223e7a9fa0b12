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

void HangAt(SceneObject& object, SceneObject& point) {
  object.SetParent(&point);
  object.Position = {};
  object.Rotation = 0;
  object.Scale = {1, 1, 1};
}

}  // namespace

// What comes later is drawn in the same place of the order as the body, which a panel may have changed.
void Avatar::AdoptPart(Renderer& part) {
  if (!CurMeshRenders().empty() && CurMeshRenders().front()) part.RenderQueue = CurMeshRenders().front()->RenderQueue;
  AddMeshRender(part);
}

// --- its horse ---

void Avatar::UpdateHorse(int horse_id) {
  const HorseData* row = horse_id > 0 ? DataBank().HorseDB.Find(horse_id) : nullptr;
  SceneObject* created =
      row ? CreateFrom(CommonNetwork::LoadResource(ResourceType::Horse, row->PrefabName), &Object()) : nullptr;
  if (!created) return;
  Horse* horse = created->Get<Horse>();
  if (horse) horse->Create(*this, horse_id);
  if (!horse || !horse->RidePoint) return created->Destroy();

  ClearHorse();
  m_cur_horse = horse;
  HangAt(*horse->CurBaseMeshObj(), *GetModelRoot());
  for (const Ref<Renderer>& each : horse->CurMeshRenders()) AdoptPart(*each);
  SeatRider();
  horse->ChangeAnimSpeed(CurAnimSpeed());
  horse->PlayAnimation(CurAnimName());
  UpdateMeshColor();
  AddSkillAndTell(row->SkillID, "UpdateHorse skill.OwnerAvatar == this", "UpdateHorse skill.OwnerAvatar != this");
  if (!CurLiveStateMachine.CurState() || IsDead()) return;
  UseInternalSkills();
  if (BattleManager::Instance && !OnlyForDisp) BattleManager::Instance->ShowSkillsOf(*this);
}

void Avatar::ClearHorse() {
  Horse* horse = std::exchange(m_cur_horse, nullptr).Get();
  if (!horse) return;
  SeatRider();
  if (const SkillData* skill = horse->MyData() ? DataBank().GetSkillData(horse->MyData()->SkillID) : nullptr) {
    for (const int buff : skill->BuffIDs()) RemoveBuff(buff);
    RemoveSkillByID(skill->ID);
  }
  horse->ClearMesh();
  horse->Object().Destroy();
  DropLostMeshRenders();
}

// In the saddle, or on its own feet. Only there it casts a shadow.
void Avatar::SeatRider() {
  SceneObject* body = CurBaseMeshObj();
  if (!body) return;
  body->SetParent(m_cur_horse ? m_cur_horse->RidePoint.Get() : GetModelRoot());
  if (SceneObject* shadow = body->FindBelow("Shadow")) shadow->Show(!m_cur_horse);
  if (!OnlyForDisp) ScaleModelRoot(*GetModelRoot(), m_cur_horse ? m_cur_horse->OrgScaleValue : OrgScaleValue);
}

// --- its equipment ---

Equip* Avatar::GetEquipByType(EquipType etype) const {
  for (const Ref<Equip>& each : m_cur_equip_list) {
    if (each && each->MyType == etype) return each.Get();
  }
  return nullptr;
}

Equip* Avatar::AttachEquipByPrefab(const SceneObject* prefab, int inst_id, EquipType etype) {
  RemoveEquip(etype);
  Equip* equip = prefab && prefab->Get<Equip>() ? CreateFrom(prefab, &Object())->Get<Equip>() : nullptr;
  if (!equip) return nullptr;
  equip->Create(*this, inst_id, etype);
  if (SceneObject* model = equip->CurMeshObj()) {
    if (etype == EquipType::Body) {
      ReplaceBodyParts(*equip);
    } else if (SceneObject* point = PointFor(etype)) {
      HangAt(*model, *point);
      for (const Ref<Renderer>& each : equip->CurMeshRenders()) AdoptPart(*each);
    }
    equip->Object().Show(false);  // with what has found no place
    UpdateMeshColor();
  }
  m_cur_equip_list.push_back(equip);
  OnAvatarAttachEquip(*this, *equip);
  return equip;
}

void Avatar::ReplaceBodyParts(Equip& equip) {
  for (const Ref<Renderer>& each : equip.CurMeshRenders()) {
    SceneObject* part = CurBaseMeshObj() ? CurBaseMeshObj()->FindBelow(each->Object().Name()) : nullptr;
    Renderer* own = part ? part->Get<Renderer>() : nullptr;
    if (!own) continue;
    own->SetOn(false);
    equip.Replaced.push_back(own);
    HangAt(each->Object(), *part);
    AdoptPart(*each);
  }
}

SceneObject* Avatar::PointFor(EquipType etype) const {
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
    AttachEquipByPrefab(product->PrefabWorkTool.Original(), 0, EquipType::WorkTool);
  }
}

// --- what its grade gives it ---

void Avatar::UpdateModelsByGrowth() {
  const RoleGradeExpData* row =
      m_local_data ? DataBank().GetRoleGradeExp(m_local_data->GradeExpID, m_growth.Grade) : nullptr;
  if (!row) return;
  if (row->EquipID > 0) WearGradeEquip(row->EquipID);
  if (row->TextureIndex >= 1 && row->TextureIndex <= std::ssize(UpgradeTextureList)) {
    WearGradeTexture(UpgradeTextureList[static_cast<std::size_t>(row->TextureIndex - 1)]);
  }
}

void Avatar::WearGradeEquip(int equip_id) {
  const EquipData* row = DataBank().GetEquipData(equip_id);
  const SceneObject* prefab = row ? CommonNetwork::LoadResource(ResourceType::Equip, row->PrefabName) : nullptr;
  const Equip* equip = prefab ? prefab->Get<Equip>() : nullptr;
  if (!equip) return;
  if (equip->ExchangeBody) {
    BuildBody(equip->PrefabMesh.Original(), false);
  } else {
    AttachEquipByPrefab(prefab, 0, row->MyType());
  }
}

// In place of the pictures whose names begin alike.
void Avatar::WearGradeTexture(const std::string& name) {
  constexpr std::size_t Alike = 4;  // letters
  const Picture picture = Picture::Load(name);
  if (picture.Name().size() < Alike) return;
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (each && each->MainTexture.Name().starts_with(picture.Name().substr(0, Alike))) each->MainTexture = picture;
  }
}
