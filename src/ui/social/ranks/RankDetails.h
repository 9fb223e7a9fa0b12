#pragma once

#include <vector>

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class TribeInst;
class UIMessageCombatItem;

// Shows the battle points of the player's chief, warriors and bosses, with buttons that lead to their buildings.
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

// Shows how many battles for islands and homes the tribe has fought and won, and lists reports of such battles.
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

// Shows how many islands supply the player with wood, how many with money, and how many are held by other tribes.
class UIIslandRankInfo : public Component {
 public:
  void Create(const TribeInst& tribe);

 private:
  void OnClickGotoIsland();

  Ref<Label> UILabelIslandNumsOccupied, UILabelIslandNumsWoods, UILabelIslandNumsMoney;
  Ref<Label> UILabelIslandGradeOccupied, UILabelIslandGradeWoods, UILabelIslandGradeMoney;
  Ref<Label> UILabelMoney, UILabelWoods;

  int m_easiest_island_id = 0;  // of the islands that others hold, the one with the lowest TribeGrade

  FIELDS(UIIslandRankInfo, UILabelIslandNumsOccupied, UILabelIslandNumsWoods, UILabelIslandNumsMoney,
         UILabelIslandGradeOccupied, UILabelIslandGradeWoods, UILabelIslandGradeMoney, UILabelMoney, UILabelWoods)
  OPERATIONS(UIIslandRankInfo, OnClickGotoIsland)
};
