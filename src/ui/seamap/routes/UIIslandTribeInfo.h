#pragma once

#include "model/tasks/IslandInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"
#include "ui/social/Social.h"

class AvatarInst;
class UIAvatarItem;
class UIHomeSkillBlock;
class UIPriceItem;

// The panel of an island that another tribe holds. Shows the defenders and the rewards. The player can attack the
// tribe, visit it, or ask the server for a different opponent.
class UIIslandTribeInfo : public MapPanel {
 public:
  static inline Event<UIIslandTribeInfo&, bool /*opened*/> OnIslandTribeOpened;

  void Create(IslandInst& island);
  IslandInst* MyIslandInst() const { return m_island_inst; }

  Ref<Button> UIBtnBattle;

 private:
  void Start() override;
  void Destroyed() override;

  void SetResetButtonStatus(int seconds_left);
  void ListenToReplies();
  void UpdateTargetTribe();
  void ShowWarriors(const TribeInst& tribe);
  void ShowChiefAndSkill(AvatarInst& chief, int formation_id);
  void OnClickVisitTribe() { m_visit.Begin(m_island_inst->TargetID, m_island_inst); }
  void OnClickBattleTribe();
  void BeginBattle();
  // Asks for a different opponent. If the waiting time is over, this is free. Otherwise, the player pays diamonds to
  // skip the rest of the waiting time.
  void OnClickResetPKTribe();
  // Asks for a different opponent if the player has at least 100 diamonds.
  void OnClickResetPKTribe2();
  // Asks for a different opponent. If `pays` is true, the player pays to skip the waiting time, and must own at least
  // this number of diamonds.
  void ResetPKTribe(bool pays, int diamonds);

  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelGrade, UILabelRemainTime, UILabelPoint;
  Ref<Button> UIBtnFreeReset, UIBtnDiamondReset;
  Ref<UIPriceItem> UIPriceBattle, UIPriceReset, TributeReward;
  std::vector<Ref<UIPriceItem>> RewardList;
  Template<UIAvatarItem> PrefabUIAvatarItem;
  Ref<Grid> AvatarRoot;
  Ref<UIHomeSkillBlock> MyHeroSkillItem;

  RecordPtr<IslandInst> m_island_inst;
  RowList<UIAvatarItem> m_cards;
  Countdown m_reset_countdown;
  TribeVisit m_visit;
  bool m_wait_to_battle = false;

  FIELDS(UIIslandTribeInfo, UIBtnBattle, UISpriteIcon, UILabelName, UILabelGrade, UILabelRemainTime, UILabelPoint,
         UIBtnFreeReset, UIBtnDiamondReset, TributeReward, RewardList, PrefabUIAvatarItem, AvatarRoot)
  OPTIONAL_FIELDS(UIIslandTribeInfo, UIPriceBattle, UIPriceReset, MyHeroSkillItem)
  OPERATIONS(UIIslandTribeInfo, OnClickVisitTribe, OnClickBattleTribe, OnClickResetPKTribe, OnClickResetPKTribe2)
};
