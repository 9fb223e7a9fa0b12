#pragma once

#include <string>

#include "data/ProductStack.h"
#include "net/protocol/RequestUnderWay.h"
#include "platform/base/Event.h"

class AvatarInst;
class PositionInst;

// The player's heroes, warriors and bosses: how they join and grow, what they carry and ride, and where they stand.
class AvatarMessages {
 public:
  // Joining
  static RequestUnderWay SubmitCreateRole(int proto_id, int tribe_id, int default_grade, const std::string& name);
  static RequestUnderWay SubmitRecruitAvatarInst(int proto_id, bool use_res);
  static RequestUnderWay SubmitGetRoleByID(int role_id);

  static inline Event<bool /*ret*/, AvatarInst*> OnRecruitAvatarInstData;  // of both ways to join

  // Grades
  static RequestUnderWay SubmitAvatarStartUp(int avatar_inst_id, bool use_res);
  static RequestUnderWay SubmitAvatarUpFinNow(int avatar_inst_id, bool use_diamond);
  static RequestUnderWay SubmitCancelAvatarInstUpgrading(int avatar_inst_id);
  static RequestUnderWay SubmitAvatarUseExpWater(int avatar_inst_id, const ProductStacks& products);

  static inline Event<AvatarInst*, bool /*use_res*/, bool /*ret*/> OnAvatarStartUpgradeData;
  static inline Event<bool /*ret*/, AvatarInst*, bool /*use_diamond*/> OnAvatarInstFinishUpgradeData;
  static inline Event<int /*avatar_inst_id*/, int /*kinds of products*/, int /*ret_count*/> OnAvatarUseExpData;

  // Evolution, stars and refining
  static RequestUnderWay SubmitUseWarriorItem(int avatar_inst_id, int slot, bool remove, int product_id);
  static RequestUnderWay SubmitAvatarInstStartEvolution(int avatar_inst_id, bool use_res);
  static RequestUnderWay SubmitAvatarFinishEvolutionNow(int avatar_inst_id, bool use_diamond);
  static RequestUnderWay SubmitCancelAvatarInstEvoluting(int avatar_inst_id);
  static RequestUnderWay SubmitAvatarInstPlusStar(int avatar_inst_id);
  static RequestUnderWay SubmitFeedAvatarByProduct(int warrior_id, int count);  // the id of its record or of its row

  static inline Event<int /*avatar_inst_id*/, int /*slot*/, int /*ret*/> OnUseWarriorItemData;
  static inline Event<int /*avatar_inst_id*/, bool /*ret*/> OnAvatarInstStartEvolutionData;
  static inline Event<bool /*ret*/, AvatarInst*, bool /*use_diamond*/> OnAvatarInstFinishEvolutionData;
  static inline Event<AvatarInst*, bool /*ret*/> OnAvatarInstPlusStarData;
  static inline Event<AvatarInst&> OnRandomAtt;  // refined
  // Also for the meal of a boss, of which no server hears.
  static inline Event<int /*avatar_inst_id*/, bool /*ret*/, int /*feed_count*/> OnFeedAvatarByProductData;

  // Equipment
  static RequestUnderWay SubmitCreateEquip(int equip_id, int tribe_id, int role_inst_id);
  static RequestUnderWay SubmitGetEquipbyID(int equip_inst_id);
  static RequestUnderWay SubmitEquipUp(int equip_inst_id, bool use_res, bool quick);
  static RequestUnderWay SubmitEquipUp2(int avatar_inst_id, int slot);  // a warrior's; the reply pays and raises it
  static RequestUnderWay SubmitEquipEvolution(int equip_inst_id, bool use_res);

  // Skills
  static RequestUnderWay SubmitAvatarChangeSkill(int avatar_inst_id, int idx, int skill_id);
  static RequestUnderWay SubmitUpAvatarInstUpgradeSkill(int avatar_inst_id, int skill_id, bool use_res);
  static RequestUnderWay SubmitAvatarInstEvolutionSkill(int avatar_inst_id, int skill_id, bool use_res);

  static inline Event<int /*avatar_inst_id*/, int /*skill_id*/, bool /*ret*/> OnAvatarChangeSkillData;

  // Power
  static RequestUnderWay SubmitAddAvatarInstPower(int avatar_inst_id, bool use_res);
  static RequestUnderWay SubmitAddAllAvatarPower(int tribe_inst_id, bool use_res);
  static RequestUnderWay SubmitUseAvatarInstInBattle(int combat_inst_id, int tribe_inst_id, int avatar_inst_id);

  static inline Event<int /*combat_inst_id*/, int /*tribe_inst_id*/> OnUsePowerByBattleData;

  // Formations and horses
  static RequestUnderWay SubmitAvatarInstChangePosition(int group_id, int avatar_inst_id, int position);
  static RequestUnderWay SubmitChangeAvatarGroup(int group_id);
  static RequestUnderWay SubmitBuyHorseByTH(int tribe_inst_id, int horse_id, bool use_res);
  static RequestUnderWay SubmitSetCurHorse(int avatar_inst_id, int horse_id);

  static inline Event<int /*group_id*/, int /*avatar_inst_id*/, int /*position*/, PositionInst&>
      OnAddAvatarToPositionData;
};
