#pragma once

#include <optional>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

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
  BaseInst* SecondParent() const override;  // the wearer, when the piece fits

  std::optional<ProductStack> GetUpgradeResource() const;     // what the next grade costs
  std::optional<ProductStack> GetTopUpgradeResource() const;  // and all that the stock allows, or else the next
  bool CanUpgrade(PayWith pay_with) const;
  bool Upgrade(PayWith pay_with, bool to_top);

  // A warrior's piece is raised in another way, by the server's word. With each hundredth grade it takes the next row.
  ProductStack GetForgePrice() const;
  void Forge();

  const EquipEvolutionData* GetEvolutionData() const;
  bool CanEvolution(PayWith pay_with) const;
  bool Evolution(PayWith pay_with);

 private:
  std::optional<ProductStack> PriceOfGrade(int grade) const;
  bool PayUpgrade(PayWith pay_with);
};

class EquipInfo : public BaseInfo<EquipInst> {
 public:
  static inline Event<EquipInst&> OnEquipInstUpgrade;
  static inline Event<EquipInst&> OnEquipInstEvolution;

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
  BaseInst* SecondParent() const override;
  void AddValue(float value);  // the avatar's bonus is to be worked out anew afterwards
};

class AttribInfo : public BaseInfo<AttribInst> {
 public:
  static AttribInst* GenerateAttribInst(int tribe_inst_id, int avatar_inst_id, AttribType att_type, float avalue);
};
