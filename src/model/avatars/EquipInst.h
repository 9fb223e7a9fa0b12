#pragma once

#include <optional>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class AvatarInst;
class AttribInfo;
class EquipInfo;
struct AttribType;
struct EquipData;
struct EquipEvolutionData;
struct EquipType;

// One piece of equipment and the avatar that wears it.
class EquipInst : public RecordOf<EquipInst, EquipInfo, RecordKind::EquipInst> {
 public:
  int Grade = 0;
  int RoleInstID = 0;  // the wearer

  const EquipData* MyData() const;
  EquipType MyType() const;
  AvatarInst* MyAvatarInst() const;

  std::optional<ProductStack> GetUpgradeResource() const;  // what the next grade costs
  bool CanUpgrade(bool valid_res) const;
  bool Upgrade(bool use_res, bool to_top);

  const EquipEvolutionData* GetEvolutionData() const;
  bool CanEvolution(bool valid_res) const;
  bool Evolution(bool use_res);

 protected:
  void ReleaseRecords() override {
    BaseInst::ReleaseRecords();
    m_avatar_inst = nullptr;
  }

 private:
  bool PayUpgrade(bool use_res);

  mutable Held<AvatarInst> m_avatar_inst;
};

class EquipInfo : public BaseInfo<EquipInst> {
 public:
  static inline Event<EquipInst&> OnEquipInstUpgrade;
  static inline Event<EquipInst&> OnEquipInstEvolution;

  static bool UpdateInst(EquipInst& inst);
  static bool RemoveInst(EquipInst& inst, bool delete_db);
  static EquipInst* GenerateEquipInst(int equip_id, int tribe_id, int role_inst_id);
  static std::vector<EquipInst*> GetEquipInstsByEquipID(int avatar_inst_id, int equip_id);
};

// What one attribute of one avatar has gained; ProtoID is the attribute.
class AttribInst : public RecordOf<AttribInst, AttribInfo, RecordKind::AttribInst> {
 public:
  int RoleInstID = 0;
  float AttValue = 0;

  AttribType MyAttType() const;
  AvatarInst* MyAvatarInst() const;
  void AddValue(float value);  // the avatar's bonus is to be worked out anew afterwards

 protected:
  void ReleaseRecords() override {
    BaseInst::ReleaseRecords();
    m_avatar_inst = nullptr;
  }

 private:
  mutable Held<AvatarInst> m_avatar_inst;
};

class AttribInfo : public BaseInfo<AttribInst> {
 public:
  static bool UpdateInst(AttribInst& inst);
  static bool RemoveInst(AttribInst& inst, bool delete_db);
  static AttribInst* GenerateAttribInst(int tribe_inst_id, int avatar_inst_id, AttribType att_type, float avalue);
};
