#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "data/rows/ObjectData.h"
#include "model/avatars/EquipInst.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

class AvatarInfo;
class BuildingInst;
struct AvatarData;
struct AvatarType;
struct ProductData;
struct RoleEvolutionData;
struct RoleGradeExpData;
struct RoleGradeGrowthData;
struct RoleStarGrowthData;
struct SkillEvolutionData;
struct SkillGradeExpData;

// The record of one avatar: a hero, a warrior or a boss. Its children are its equipment (EquipInst) and the attributes
// that it has improved (AttribInst).
class AvatarInst : public RecordOf<AvatarInst, AvatarInfo, RecordKind::AvatarInst> {
 public:
  static constexpr int SlotCount = 4;  // slots for the items that an evolution needs
  static constexpr int AllSlots = -1;
  static constexpr int MaxStars = 9;

  std::string Name;
  int Age = 0;  // how often the avatar was reborn
  int Grade = 1;
  int Exp = 0;  // experience collected towards the next grade
  int AttType = 0;
  int Stars = 0;
  float Friendship = 0;
  int HorseInstID = 0;
  int HouseInstID = 0;
  int CurBuildingInstID = 0;
  double CreateTimeOA = 0;
  double StartWorkTimeOA = 0;
  bool IsUpgrading = false;
  double StartUpgradeTimeOA = 0;
  bool IsEvoluting = false;
  double StartEvoTimeOA = 0;
  float GrowthExpAttrib0 = 0;
  int Point = 0;
  int ProducedCount = 0;  // from the server; has no visible effect in the game
  // Points that are added to the avatar's four base attributes Physx, Stength, Intel and Agile, in this order. Only
  // servers change them.
  std::array<float, 4> PointGrowthAttribs{};
  std::array<float, 4> AttribGrowthExps{};  // has no effect
  // Additional points for the four base attributes, in the same order as PointGrowthAttribs.
  std::array<float, 4> AttribGrowthPoint{};
  std::vector<int> MySkillIDs;   // the skills that the avatar has learnt, the oldest first
  std::vector<int> CurSkillIDs;  // the skills that the avatar uses, by slot; 0 for an empty slot
  std::vector<int> SkillGrades;  // grades of the skills in MySkillIDs, by the same index; 1 if there is no entry
  int Power = 0;
  double LastUpdatePowerTimeOA = 0;                           // the date from which Power has been recovering
  std::vector<int> ProductIDs = std::vector<int>(SlotCount);  // items that were placed for the next evolution, by slot
  int Level = 1;  // how often the avatar has evolved; GenerateAvatarInst sets 0
  int Count = 0;  // despite its name: a warrior's deaths in the current battle; nothing reads this number

  static inline Event<AvatarInst&, int /*plus*/> OnAvatarInstPowerUpdate;

  const AvatarData* MyData() const;
  AvatarType MyType() const;
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime StartWorkTime() const { return ToDate(StartWorkTimeOA); }
  DateTime StartUpgradeTime() const { return ToDate(StartUpgradeTimeOA); }
  DateTime StartEvoTime() const { return ToDate(StartEvoTimeOA); }
  DateTime LastUpdatePowerTime() const { return ToDate(LastUpdatePowerTimeOA); }
  // Returns the avatar's tribe. If this tribe belongs to another tribe (TribeInst::ParentID), returns the other tribe.
  TribeInst* GetOwnerTribeInst() const;
  std::vector<EquipInst*> EquipInstList() const;
  // Returns a piece of equipment by its slot, which is its index in the list of all six pieces. If a piece is missing,
  // returns null.
  EquipInst* PieceInSlot(int slot) const;
  std::vector<AttribInst*> AttribInstList() const;
  float GetAttribInstValue(AttribType atype) const;
  void AddAttribInstValueByOrder(AttribType atype, float avalue);

  // Growth
  const RoleStarGrowthData* GetStarGrowthData(int stars) const;
  int CurGradeGrowthID() const;
  int CurGradeGrowthIDMax() const;
  const RoleGradeGrowthData* GradeGrowthData() const;
  const RoleGradeGrowthData* GradeGrowthDataMax() const;
  const SecondaryAttribs& CurGradeAttribsData() const;
  SecondaryAttribs GetAttribsDataByGrade(int grade, int growth_id, int rebirths) const;
  float GetAttribValueByType(AttribType atype) const;
  float GetGradeGrowthByAttribType(AttribType atype) const;
  float GetPointGrowthValue(AttribType atype) const;

  // Computes what equipment, items, evolutions and attributes add to values such as CurHP. Call this after the avatar
  // has changed.
  void Convert1stTo2ndAttribs();

  float CurHP() const;
  float CurMP() const;
  float MaxFood() const;
  float CurFoodRecover() const;
  float CurHPRecover() const;
  float CurMPRecover() const;
  float CurAttPhysx() const;
  float CurAttMagic() const;
  float CurAttack() const;
  float CurAttackEX() const;
  float CurDefPhysx() const;
  float CurDefMagic() const;
  float CurDeDef() const;
  float CurAttSpeed() const;
  float CurMoveSpeed() const;
  // Only the bonus from attributes, items, evolutions and equipment. CurHP and similar functions include it.
  float CurHPEX() const { return m_bonus.HP; }
  float CurHPRecoverEX() const { return m_bonus.HPRecover; }
  float CurAttSpeedEX() const { return m_bonus.AttSpeed; }
  float CurMoveSpeedEX() const { return m_bonus.MoveSpeed; }
  float CurAttPhysxEX() const { return m_bonus.AttPhysx; }
  float CurAttMagicEX() const { return m_bonus.AttMagic; }
  float CurDefPhysxEX() const { return m_bonus.DefPhysx; }
  float CurDefMagicEX() const { return m_bonus.DefMagic; }
  float CurDeDefEX() const { return m_bonus.DeDef; }
  SecondaryAttribs TotalEquipValues() const;
  int TotalBattlePoint() const;
  int GetBattlePoint(float cur_hp, float cur_attphysx, float cur_attmagic) const;
  int CurCost() const;
  int GetActualCost(int power) const;
  int MaxPower() const;

  // Grade and experience
  const RoleGradeExpData* CurGradeExpData() const;
  const RoleGradeExpData* NextGradeExpData() const;  // the experience and resources that the next grade needs
  const RoleGradeExpData* NextGradeExpDataByGrade(int level) const;
  // Raises the grade by 1. With `convert_attrs`, also updates the bonus that values such as CurHP include.
  void Upgrade(bool convert_attrs);
  void RaiseTo(int grade);  // never lowers the grade; call Convert1stTo2ndAttribs afterwards
  void DoAfterUpgrade() { Convert1stTo2ndAttribs(); }
  // Not used. A formula for the experience that the next grade needs. The game takes this number from a table instead
  // (NextGradeExpData).
  static int CalcNextExp(int cur_grade) { return (cur_grade + 1) * (cur_grade + 1) * 30; }
  bool CanAddExp(const RoleGradeExpData& next) const;  // false if the tribe's grade allows no more experience
  bool AddExp(int nums);
  bool TryUpgradeByExp();
  void SyncExpAndGrade(int exp, int grade);
  int UseExpWater(int product_id, int count);
  int UseExpWater(const ProductStacks& products);
  // Maps higher grades to the items that the avatar needs for them. Considers only `items` that the tribe has in stock.
  std::map<int, ProductStacks> TryGetTargetLevelAndCostDic(std::vector<const ProductData*> items) const;
  static int GetTotalNeedCountByProductIDInDic(const std::map<int, ProductStacks>& costs, int product_id);
  bool CanUpgrade(PayWith pay_with) const;

  // Upgrades and evolutions that take time
  float TotalTime() const;   // how long the current upgrade or evolution takes, in seconds
  float RemainTime() const;  // seconds until the current upgrade or evolution ends
  void SetRemainTime(float seconds);
  bool StartUpgradingByTime(PayWith pay_with);
  bool CanFinishUpgradingImmediately() const;
  bool FinishUpgradingImmediately();
  bool FinishUpgrading();
  bool CancelUpgrading();
  bool FinishEvolution();
  bool CancelEvoluting();

  // Stars
  const RoleStarGrowthData* NextStarData() const;
  bool CanPlusStar() const;
  bool PlusStars(bool skip);

  // Evolution
  const RoleEvolutionData* NextEvolutionData() const;
  // Moves the item that a warrior needs for his next evolution from the tribe's stock into a slot. To fill as many
  // slots as possible, pass AllSlots and 0. Returns how many slots were filled.
  int UseProductInSlot(int slot, int product_id);
  bool CanUseItem() const;
  int GetProductCountByIndex(int idx) const;
  int GetProductHasCount() const;
  // Whether the avatar can evolve. The flags say whether the items and the money for the evolution have to be there.
  bool CanEvolution(bool check_items, bool check_money) const;
  bool StartEvolution(PayWith pay_with);
  bool Evolution();

  // Skills
  struct SkillOptions {
    bool PutsIntoSlot = false;      // also adds the skill to CurSkillIDs, the skills that the avatar uses
    bool IgnoresHomeGrade = false;  // learns the skill even if the grade of the tribe's home is too low
  };
  bool AddSkill(int skill_id, SkillOptions options);  // false if the avatar already knows the skill or may not learn it
  bool CheckSkillStudied(int skill_id) const;
  bool CheckSkillInUse(int skill_id) const;
  int GetSkillGrade(int skill_id) const;
  const SkillGradeExpData* NextSkillGradeExpData(int skill_id) const;  // the price of the skill's next grade
  bool CheckSkillUpgradeValidate(int skill_id, PayWith pay_with) const;
  bool CanUpgradeSkill(PayWith pay_with) const;
  bool UpgradeSkill(int skill_id, PayWith pay_with);
  bool ChangeSkill(int idx, int skill_id);
  // The game has no evolution of skills: these three always return null or false.
  const SkillEvolutionData* GetNextSkillEvolutionData(int skill_id) const;
  bool CheckSkillEvolutionValidate(int skill_id, PayWith pay_with) const;
  bool EvolutionSkill(int skill_id, PayWith pay_with);

  // Power
  float RemainRecoverPowerTime() const;
  void SetRemainRecoverPowerTime(float seconds);
  float TotalRecoverPowerTime() const { return CurFoodRecover(); }
  int GetPlusPowerByTime() const;
  int CurPower() const;  // includes the power that has recovered since Power was set
  std::optional<ProductStack> GetPowerRecoverResources() const;
  bool AddPower(PayWith pay_with);
  void DoAddPower();
  void UsePower(int nums);
  int FeedAvatarByProduct(const ProductStacks& products);  // returns how many of the stacks were eaten

  // Horse, name, house and others
  bool ChangeHorse(int horse_id);
  bool ChangeName(const std::string& name);
  void SetHouse(int inst_id);
  void SetCurBuilding(int inst_id);
  void AddFriendship(float nums);
  void ChangePosition(int pos);
  bool ChangeEquipByProto(int proto_id);
  void AddAttribGrowthPoint(AttribType atype, int point);
  int GetNeedPointByAttrib(AttribType atype) const;

 private:
  // The fields on which m_grade_attribs depends. If one of them has changed, m_grade_attribs is computed again.
  struct GradeKey {
    int ProtoID = 0, Grade = 0, Stars = 0, Age = 0;
    bool operator==(const GradeKey&) const = default;
  };

  int GrowthIDOfStars(int stars) const;
  void AddRebirths(SecondaryAttribs& values, float upgrades, int rebirths) const;
  bool HasPhysicalAttack() const;
  float MissingShareOfPower(int power) const;  // below 0 if `power` exceeds full power
  std::size_t IndexOfSkill(int skill_id) const;
  bool PaySkillUpgrade(int skill_id, PayWith pay_with);
  std::int64_t UsableExp(std::int64_t offered, int max_grade) const;
  void LearnSkillsOfStars();
  int FillAllSlots(const ProductStacks& items);
  bool FillSlot(std::size_t slot, const ProductStacks& items);
  bool AreSlotsFilled(const ProductStacks& items) const;
  BuildingInst* TrainingBuilding() const;
  void BeginTraining();
  void EndTraining();

  // The parts of Convert1stTo2ndAttribs
  void AddImprovedAttribs();
  void AddItemsInSlots();
  void AddEvolutions();
  void AddBaseAttribs();
  void AddPercentageOf(const EquipInst& piece);

  // The bonus to the avatar's HP, attack and other fighting values, for example from its equipment. Computed by
  // Convert1stTo2ndAttribs.
  SecondaryAttribs m_bonus;
  // Cached fighting values without the bonus (m_bonus), and the fields from which they were computed.
  mutable SecondaryAttribs m_grade_attribs;
  mutable GradeKey m_grade_key;
};

class AvatarInfo : public BaseInfo<AvatarInst> {
 public:
  static inline Event<AvatarInst&, bool /*auto_push*/> OnAvatarInstCreated;
  static inline Event<AvatarInst&> OnAvatarInstUpgrade;
  static inline Event<AvatarInst&, int /*slot*/, int /*product_id*/> OnAvatarUseProductInSlot;
  static inline Event<AvatarInst&> OnAvatarInstStartEvolution;
  static inline Event<AvatarInst&, int /*old_protoid*/, int /*new_protoid*/> OnAvatarInstEvolution;
  static inline Event<AvatarInst&> OnAvatarInstPlusStar;
  static inline Event<AvatarInst&> OnAvatarInstChangeHorse;
  static inline Event<AvatarInst&, int /*skill_id*/> OnAvatarInstAddSkill;
  static inline Event<AvatarInst&, int /*skill_id*/> OnAvatarInstUpgradeSkill;
  static inline Event<AvatarInst&, int /*idx*/, int /*skill_id*/> OnAvatarInstChangeSkill;
  static inline Event<AvatarInst&, int /*nums*/> OnAvatarInstAddExp;
  // Never raised: a learnt skill raises OnAvatarInstAddSkill, and the game has no evolution of skills.
  static inline Event<int /*inst_id*/, int /*skill_id*/> OnAvatarInstStudySkill;
  static inline Event<AvatarInst&, int /*old_id*/, int /*next_id*/> OnAvatarInstEvolutionSkill;

  static bool UpdateInst(AvatarInst& inst);
  static bool RemoveInst(AvatarInst& inst, bool delete_db);

  // Makes an avatar without a tribe, for a preview, the village or a battle. Wrap it in a TemporaryAvatar to have it
  // removed again.
  static AvatarInst* GenerateTemporary(int proto_id, int grade = 1);
  // Makes an avatar for a tribe. `permanent` is false if the avatar is needed only for a while. A tribe can have only
  // one permanent avatar with each `proto_id`: for a second one, returns null. `auto_push` has no effect.
  static AvatarInst* GenerateAvatarInst(int proto_id, int tribe_inst_id, int default_grade, const std::string& aname,
                                        bool permanent, bool auto_push);
};

// Owns an avatar that GenerateTemporary has made. The destructor removes the avatar from AvatarInfo, the collection of
// all avatars.
class TemporaryAvatar {
 public:
  TemporaryAvatar() = default;
  explicit TemporaryAvatar(AvatarInst* avatar) : m_avatar(avatar) {}
  TemporaryAvatar(TemporaryAvatar&& other) noexcept : m_avatar(std::move(other.m_avatar)) {}
  TemporaryAvatar& operator=(TemporaryAvatar&& other) noexcept {
    std::swap(m_avatar, other.m_avatar);
    return *this;
  }
  ~TemporaryAvatar() {
    if (m_avatar) AvatarInfo::RemoveInst(*m_avatar, /*delete_db=*/false);
  }

  operator AvatarInst*() const { return m_avatar; }
  AvatarInst* operator->() const { return m_avatar; }

 private:
  RecordPtr<AvatarInst> m_avatar;
};
