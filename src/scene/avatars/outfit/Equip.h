#pragma once

#include <string_view>
#include <vector>

#include "data/rows/EquipRows.h"
#include "platform/model/Renderer.h"

class Avatar;
class ClipPlayer;
class EquipInst;

// Something that is seen on an avatar: armour, a tool, a load.
class Equip : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Template<SceneObject> PrefabMesh;
  bool ExchangeBody = false;  // the model takes the place of the avatar's whole body

  Ref<Avatar> Owner;
  EquipType MyType;
  int InstID = 0;  // 0 for what is no record
  int EquipID = 0;
  int Grade = 1;
  std::vector<Ref<Renderer>> Replaced;  // parts of the avatar that are hidden beneath it

  void Create(Avatar& owner, int inst_id, EquipType etype);
  EquipInst* MyInst() const;
  SceneObject* CurMeshObj() const { return m_cur_mesh_obj.Get(); }
  const std::vector<Ref<Renderer>>& CurMeshRenders() const { return m_base_mesh_obj_list; }
  void PlayAnimation(std::string_view anim_name, float speed);
  void ChangeAnimSpeed(float speed);
  void TakeOff();  // with its parts, wherever they hang

 private:
  void Created() override;

  Picture UpgradeTexture;  // for all parts
  Ref<SceneObject> m_cur_mesh_obj;
  std::vector<Ref<Renderer>> m_base_mesh_obj_list;
  Ref<ClipPlayer> MyAnimation;

  FIELDS(Equip, PrefabMesh, ExchangeBody, UpgradeTexture)
};
