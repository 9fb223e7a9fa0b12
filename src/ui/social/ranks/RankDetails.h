#pragma once

#include <vector>

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class TribeInst;
class UIMessageCombatItem;

// The player's own figures behind three of the rankings. Each is filled once.

class UITotalBattlePointInfo : public Component {
 public:
  void Create(const TribeInst& tribe);

 private:
  void OnClickGotoHero();
  void OnClickGotoWarrior();
  void OnClickGotoBoss();

  Ref<Label> UILabelHeroPoint, UILabelHeroGrade, UILabelHeroEquipGrade, UILabelHeroSkillGrade;
  Ref<Label> UILabelWarriorPoint, UILabelWarriorCount, UILabelWarriorGrade;
  Ref<Label> UILabelBossPoint, UILabelBossCount, UILabelBossGrade;
  std::vector<Ref<Sprite>> WarriorStarList, BossStarList;

  FIELDS(UITotalBattlePointInfo, UILabelHeroPoint, UILabelHeroGrade, UILabelHeroEquipGrade, UILabelHeroSkillGrade,
         UILabelWarriorPoint, UILabelWarriorCount, UILabelWarriorGrade, UILabelBossPoint, UILabelBossCount,
         UILabelBossGrade, WarriorStarList, BossStarList)
  OPERATIONS(UITotalBattlePointInfo, OnClickGotoHero, OnClickGotoWarrior, OnClickGotoBoss)
};

class UIStarRankInfo : public Component {
 public:
  void Create(const TribeInst& tribe);

 private:
  Ref<Label> UILabelAttCount, UILabelAttWinRate, UILabelDefCount, UILabelDefWinRate;
  Template<UIMessageCombatItem> PrefabCombatItem;
  Ref<Grid> ItemRoot;
  Ref<SceneObject> EmptyListTip;

  RowList<UIMessageCombatItem> m_obj_list;

  FIELDS(UIStarRankInfo, UILabelAttCount, UILabelAttWinRate, UILabelDefCount, UILabelDefWinRate, PrefabCombatItem,
         ItemRoot)
  OPTIONAL_FIELDS(UIStarRankInfo, EmptyListTip)
};

class UIIslandRankInfo : public Component {
 public:
  void Create(const TribeInst& tribe);

 private:
  void OnClickGotoIsland();

  Ref<Label> UILabelIslandNumsOccupied, UILabelIslandNumsWoods, UILabelIslandNumsMoney;
  Ref<Label> UILabelIslandGradeOccupied, UILabelIslandGradeWoods, UILabelIslandGradeMoney;
  Ref<Label> UILabelMoney, UILabelWoods;

  int m_occupied_island_id = 0;  // the one with the weakest holder

  FIELDS(UIIslandRankInfo, UILabelIslandNumsOccupied, UILabelIslandNumsWoods, UILabelIslandNumsMoney,
         UILabelIslandGradeOccupied, UILabelIslandGradeWoods, UILabelIslandGradeMoney, UILabelMoney, UILabelWoods)
  OPERATIONS(UIIslandRankInfo, OnClickGotoIsland)
};
