#pragma once

#include <string_view>
#include <vector>

#include "data/rows/EquipRows.h"
#include "platform/model/Renderer.h"

class Avatar;
class ClipPlayer;
class EquipInst;

// Something that an avatar visibly wears or carries, such as armour, a tool or goods.
class Equip : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Template<SceneObject> PrefabMesh;
  bool ExchangeBody = false;  // whether the model replaces the avatar's whole body

  Ref<Avatar> Owner;
  EquipType MyType;
  int InstID = 0;  // ID of the EquipInst record; 0 if there is none
  int EquipID = 0;
  int Grade = 1;
  std::vector<Ref<Renderer>> Replaced;  // parts of the avatar that are hidden while it wears this

  void Create(Avatar& owner, int inst_id, EquipType etype);
  EquipInst* MyInst() const;
  SceneObject* CurMeshObj() const { return m_cur_mesh_obj.Get(); }
  const std::vector<Ref<Renderer>>& CurMeshRenders() const { return m_base_mesh_obj_list; }
  void PlayAnimation(std::string_view anim_name, float speed);
  void ChangeAnimSpeed(float speed);
  void TakeOff();  // destroys the equipment, and shows the body parts that it has hidden

 private:
  void Created() override;

  Picture UpgradeTexture;  // if set, all parts of the equipment's model show this picture
  Ref<SceneObject> m_cur_mesh_obj;
  std::vector<Ref<Renderer>> m_base_mesh_obj_list;
  Ref<ClipPlayer> MyAnimation;

  FIELDS(Equip, PrefabMesh, ExchangeBody, UpgradeTexture)
};
