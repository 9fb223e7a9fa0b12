#include "scene/avatars/outfit/Equip.h"

#include "data/LocalDataManager.h"
#include "model/avatars/EquipInst.h"
#include "platform/model/ClipPlayer.h"
#include "scene/avatars/Avatar.h"

COMPONENT(Equip)

void Equip::Created() {
  m_cur_mesh_obj = Common::CreateMeshObject(PrefabMesh.Original(), &Object());
  if (!m_cur_mesh_obj) return;
  MyAnimation = m_cur_mesh_obj->GetBelow<ClipPlayer>();
  for (Renderer* each : m_cur_mesh_obj->AllBelow<Renderer>()) {
    if (UpgradeTexture) each->MainTexture = UpgradeTexture;
    m_base_mesh_obj_list.push_back(each);
  }
}

void Equip::Create(Avatar& owner, int inst_id, EquipType etype) {
  Owner = owner;
  InstID = inst_id;
  MyType = etype;
  if (const EquipInst* inst = MyInst()) {
    Grade = inst->Grade;
    EquipID = inst->ProtoID;
  }
}

EquipInst* Equip::MyInst() const { return EquipInfo::GetInst(InstID); }

void Equip::PlayAnimation(std::string_view anim_name, float speed) {
  if (MyAnimation && !MyAnimation->IsPlaying(anim_name) && MyAnimation->Play(anim_name)) ChangeAnimSpeed(speed);
}

void Equip::ChangeAnimSpeed(float speed) {
  if (MyAnimation && MyAnimation->IsPlaying()) MyAnimation->Current()->Speed = speed;
}

// Removes the equipment from the avatar. Parts of the body that the equipment had replaced are shown again.
void Equip::TakeOff() {
  for (const Ref<Renderer>& each : Replaced) {
    if (each) each->SetOn(true);
  }
  // These parts may be children of the avatar's model now, so destroying Object() would not remove them.
  for (const Ref<Renderer>& each : m_base_mesh_obj_list) {
    if (each) each->Object().Destroy();
  }
  if (m_cur_mesh_obj) m_cur_mesh_obj->Destroy();
  Object().Destroy();
}
