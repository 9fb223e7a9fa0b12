#pragma once

#include <string>

#include "platform/base/Enum.h"
#include "platform/base/Fields.h"

// The attributes of avatars, equipment, skills and buffs. Those whose names say little:
//   Physx                constitution
//   AttPhysx, DefPhysx   physical attack and defence
//   DeDef                is subtracted from the defence of the avatar's targets
//   Cost                 how much food a warrior costs in a battle
//   Crit, ActionChance   chance that a skill is used
//   HPGrowth             is added to HPRecover
//   SkillPower, Damage   how much a skill hurts or heals: a percentage of its owner's attack, and a fixed amount
ENUM(AttribType, None = -1, Physx = 0, Stength = 1, Intel = 2, Agile = 3, HP = 4, HPRecover = 5, MP = 6, MPRecover = 7,
     Food = 8, FoodRecover = 9, AttPhysx = 10, AttMagic = 11, DefPhysx = 12, DefMagic = 13, AttSpeed = 14,
     MoveSpeed = 15, SpawnCount = 16, Cost = 17, Crit = 18, HPGrowth = 19, ATKGrowth = 20, Att = 21, SkillPower = 22,
     ActionChance = 23, Damage = 24, DeDef = 25)

// The fields with which most kinds of table rows begin.
struct ObjectData {
  std::string Name;
  int ID = 0;
  std::string Icon;
  std::string PrefabName;  // template in content/Bundles, such as that of a figure, a building or a mission
  int Type = 0;            // each kind of row has its own types; see its function MyType()
  std::string Info;

  FIELDS(ObjectData, Name, ID, Icon, PrefabName, Type, Info)
};

struct ObjectDataWith1stAttribs : ObjectData {
  float Physx = 0, Stength = 0, Intel = 0, Agile = 0;

  float GetAttribValueByType(AttribType atype) const;  // 0 for other attributes

  FIELDS(ObjectDataWith1stAttribs, Physx, Stength, Intel, Agile)
};

// The attributes that count in a fight.
struct SecondaryAttribs {
  float Cost = 0;
  float HP = 0, HPRecover = 0;
  float MP = 0, MPRecover = 0;
  float Food = 0, FoodRecover = 0;
  float MoveSpeed = 0, AttSpeed = 0;
  float DeDef = 0;
  float AttPhysx = 0, AttMagic = 0;
  float DefPhysx = 0, DefMagic = 0;

  float GetAttribValueByType(AttribType atype) const;  // 0 for attributes that are not in this struct
  float CurAtt() const { return AttPhysx > 0 ? AttPhysx : AttMagic; }
  int AttType() const { return AttPhysx > 0 ? 0 : 1; }  // 0: physical, 1: magic
};

struct ObjectDataWith2ndAttribs : ObjectData, SecondaryAttribs {
  FIELDS(ObjectDataWith2ndAttribs, Cost, HP, HPRecover, MP, MPRecover, Food, FoodRecover, MoveSpeed, AttSpeed, DeDef,
         AttPhysx, AttMagic, DefPhysx, DefMagic)
};

struct ObjectDataWithAllAttribs : ObjectDataWith2ndAttribs {
  float Physx = 0, Stength = 0, Intel = 0, Agile = 0;

  float Get1stAttribValueByType(AttribType atype) const;  // 0 for other attributes

  FIELDS(ObjectDataWithAllAttribs, Physx, Stength, Intel, Agile)
};
