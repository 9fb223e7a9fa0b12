#pragma once

#include <vector>

#include "model/tribe/TribeInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/common/TribeFetch.h"
#include "ui/common/UIBuilding.h"

class UIPKWarriorSlot;
class UIPriceItem;
class UIRankTribeItem;

// The arena: the player's rank, the fights that are left today, and opponents to choose from.
class UIChallengeBoard : public UIBuilding {
 public:
  static inline Event<UIChallengeBoard&, bool /*opened*/> OnUIChallengeBoardOpened;
  static inline Event<UIChallengeBoard&> OnUIChallengeBoardUpdateTargets;

  // If these functions return false, they have shown a warning with the reason.
  static bool IsOpenToPlayer();  // whether the player's tribe has reached the grade for the arena
  static bool CanChallenge();    // also checks the cool-down and the fights left today

  const RowList<UIRankTribeItem>& RankTribeItemList() const { return m_tribeitem_list; }

  // Slots in which the player could choose his warriors. Unused: the layout file of this panel contains no such slots.
  std::vector<Ref<UIPKWarriorSlot>> WarriorSlots;

 private:
  void Start() override;
  void Destroyed() override;

  // Whether the player's rank is still the same as when the arena last offered opponents.
  static bool HasTargetsOfRank();
  void OfferTargets();
  void ShowTargets(const std::vector<TribeInst*>& tribes);
  void OnGetRankByTribeData(int tribe_id, int rank, TribeRankType type);
  void ShowBattlePoint();
  void UpdateStatus();
  void OnClickResetTargets();
  void OnClickResetCD();
  void OnClickChangeTeam();
  void OnClickShowRank();
  void OnClickShowLogs() { OnClickShowRank(); }

  int TargetCount = 3;
  Ref<Label> UILableCD, UILableRemainTimes, UILablePoint, UILableRank, UILableRankName, UILabelEmpty;
  Ref<Button> UIBtnResetCD;
  Ref<UIPriceItem> UIPriceItemReset;
  Ref<Grid> ItemRoot;
  Template<UIRankTribeItem> PrefabTribeItem;

  RowList<UIRankTribeItem> m_tribeitem_list;
  TribeFetch m_line_ups;
  bool m_has_opponents = false;  // opponents are listed, and the requests for their formations have ended
  Countdown m_cool_down;

  FIELDS(UIChallengeBoard, TargetCount, UILableCD, UILableRemainTimes, UILablePoint, UILableRank, UILableRankName,
         UIBtnResetCD, UIPriceItemReset, ItemRoot, PrefabTribeItem)
  OPTIONAL_FIELDS(UIChallengeBoard, WarriorSlots, UILabelEmpty)
  OPERATIONS(UIChallengeBoard, OnClickResetTargets, OnClickResetCD, OnClickChangeTeam, OnClickShowRank, OnClickShowLogs)
};
