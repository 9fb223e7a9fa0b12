#pragma once

#include <string>

#include "data/ProductStack.h"
#include "model/base/PayWith.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class AvatarInst;
class PositionInst;

// The player's heroes, warriors and bosses: recruiting, upgrades, equipment, horses and formations.
class AvatarMessages {
 public:
  // Recruiting
  static PendingRequest SubmitCreateRole(int proto_id, int tribe_id, int default_grade, const std::string& name);
  static PendingRequest SubmitRecruitAvatarInst(int proto_id, PayWith pay_with);
  static PendingRequest SubmitGetRoleByID(int role_id);

  // Raised by the replies to SubmitCreateRole and SubmitRecruitAvatarInst.
  static inline Event<bool /*is_success*/, AvatarInst*> OnRecruitAvatarInstData;

  // Grades
  static PendingRequest SubmitAvatarStartUp(int avatar_inst_id, PayWith pay_with);
  static PendingRequest SubmitAvatarUpFinNow(int avatar_inst_id, bool use_diamond);
  static PendingRequest SubmitCancelAvatarInstUpgrading(int avatar_inst_id);
  static PendingRequest SubmitAvatarUseExpWater(int avatar_inst_id, const ProductStacks& products);

  static inline Event<AvatarInst*, PayWith, bool /*is_success*/> OnAvatarStartUpgradeData;
  static inline Event<bool /*is_success*/, AvatarInst*, bool /*use_diamond*/> OnAvatarInstFinishUpgradeData;
  static inline Event<int /*avatar_inst_id*/, int /*kinds of products*/, int /*ret_count*/> OnAvatarUseExpData;

  // Evolution, stars and refining
  static PendingRequest SubmitUseWarriorItem(int avatar_inst_id, int slot, bool remove, int product_id);
  static PendingRequest SubmitAvatarInstStartEvolution(int avatar_inst_id, PayWith pay_with);
  static PendingRequest SubmitAvatarFinishEvolutionNow(int avatar_inst_id, bool use_diamond);
  static PendingRequest SubmitCancelAvatarInstEvoluting(int avatar_inst_id);
  static PendingRequest SubmitAvatarInstPlusStar(int avatar_inst_id);
  // Refines a warrior's attributes `count` times: 1 or 10. For 1, `warrior_id` is the id of his AvatarInst; for 10, the
  // id of his AvatarData.
  static PendingRequest SubmitFeedAvatarByProduct(int warrior_id, int count);

  static inline Event<int /*avatar_inst_id*/, int /*slot*/, int /*ret*/> OnUseWarriorItemData;
  static inline Event<int /*avatar_inst_id*/, bool /*is_success*/> OnAvatarInstStartEvolutionData;
  static inline Event<bool /*is_success*/, AvatarInst*, bool /*use_diamond*/> OnAvatarInstFinishEvolutionData;
  static inline Event<AvatarInst*, bool /*is_success*/> OnAvatarInstPlusStarData;
  static inline Event<AvatarInst&> OnRandomAtt;  // this avatar was refined, which may raise its attributes
  // Raised when the server has refined a warrior, and also when the player has fed a boss.
  static inline Event<int /*avatar_inst_id*/, bool /*is_success*/, int /*feed_count*/> OnFeedAvatarByProductData;

  // Equipment
  static PendingRequest SubmitCreateEquip(int equip_id, int tribe_id, int role_inst_id);
  static PendingRequest SubmitGetEquipbyID(int equip_inst_id);
  static PendingRequest SubmitEquipUp(int equip_inst_id, PayWith pay_with, bool quick);
  // Upgrades the equipment of a warrior. When the server has confirmed the request, the client subtracts the price from
  // the tribe's goods.
  static PendingRequest SubmitEquipUp2(int avatar_inst_id, int slot);
  static PendingRequest SubmitEquipEvolution(int equip_inst_id, PayWith pay_with);

  // Skills
  static PendingRequest SubmitAvatarChangeSkill(int avatar_inst_id, int idx, int skill_id);
  static PendingRequest SubmitUpAvatarInstUpgradeSkill(int avatar_inst_id, int skill_id, PayWith pay_with);
  static PendingRequest SubmitAvatarInstEvolutionSkill(int avatar_inst_id, int skill_id, PayWith pay_with);

  static inline Event<int /*avatar_inst_id*/, int /*skill_id*/, bool /*is_success*/> OnAvatarChangeSkillData;

  // Power
  static PendingRequest SubmitAddAvatarInstPower(int avatar_inst_id, PayWith pay_with);
  static PendingRequest SubmitAddAllAvatarPower(int tribe_inst_id, PayWith pay_with);
  static PendingRequest SubmitUseAvatarInstInBattle(int combat_inst_id, int tribe_inst_id, int avatar_inst_id);

  static inline Event<int /*combat_inst_id*/, int /*tribe_inst_id*/> OnUsePowerByBattleData;

  // Formations and horses
  static PendingRequest SubmitAvatarInstChangePosition(int group_id, int avatar_inst_id, int position);
  static PendingRequest SubmitChangeAvatarGroup(int group_id);
  static PendingRequest SubmitBuyHorseByTH(int tribe_inst_id, int horse_id, PayWith pay_with);
  static PendingRequest SubmitSetCurHorse(int avatar_inst_id, int horse_id);

  static inline Event<int /*group_id*/, int /*avatar_inst_id*/, int /*position*/, PositionInst&>
      OnAddAvatarToPositionData;
};
