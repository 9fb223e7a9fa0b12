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

// The record of one piece of equipment.
class EquipInst : public RecordOf<EquipInst, EquipInfo, RecordKind::EquipInst> {
 public:
  int Grade = 0;
  int RoleInstID = 0;  // id of the avatar that wears the piece

  const EquipData* MyData() const;
  EquipType MyType() const;
  AvatarInst* MyAvatarInst() const;
  BaseInst* SecondParent() const override;

  std::optional<ProductStack> GetUpgradeResource() const;  // the price of the next grade
  // The price of a quick upgrade, which can raise the equipment by several grades at once.
  std::optional<ProductStack> GetTopUpgradeResource() const;
  bool CanUpgrade(PayWith pay_with) const;
  bool Upgrade(PayWith pay_with, bool to_top);

  // Forge upgrades a warrior's equipment. The caller has to pay the price (GetForgePrice).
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

// How much an avatar has improved one attribute. ProtoID is the AttribType.
class AttribInst : public RecordOf<AttribInst, AttribInfo, RecordKind::AttribInst> {
 public:
  int RoleInstID = 0;
  float AttValue = 0;

  AttribType MyAttType() const;
  AvatarInst* MyAvatarInst() const;
  BaseInst* SecondParent() const override;
  void AddValue(float value);  // call the avatar's Convert1stTo2ndAttribs afterwards to update its fighting values
};

class AttribInfo : public BaseInfo<AttribInst> {
 public:
  static AttribInst* GenerateAttribInst(int tribe_inst_id, int avatar_inst_id, AttribType att_type, float avalue);
};
