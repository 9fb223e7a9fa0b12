#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TribeRankInfo.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class UIIslandRankInfo;
class UIPriceItem;
class UIRankTribeItem;
class UIStarRankInfo;
class UITotalBattlePointInfo;
struct RewardsByRankData;

// A row in the table of arena rewards: the name of a group of ranks, its worst rank, and the rewards for that rank.
class UIRankRewardItem : public Component {
 public:
  void Create(const RewardsByRankData& bracket);

 private:
  Ref<Label> NameLabel, LeveLabel;
  std::vector<Ref<UIPriceItem>> RewardList;

  FIELDS(UIRankRewardItem, NameLabel, LeveLabel, RewardList)
};

// Shows one of four rankings, with details about the player's own tribe beside it. For the arena, these include the
// daily reward that the player can collect.
class UIRankBoard : public UIGameBehavier {
 public:
  void Create(bool mask_on);
  void Refresh() override;

 private:
  void Created() override;

  void OnClkPKtab() { ShowTab(TribeRankType::PK); }
  void OnClkStar() { ShowTab(TribeRankType::Star); }
  void OnClkBattlePoint() { ShowTab(TribeRankType::BattlePoint); }
  void OnClkIsland() { ShowTab(TribeRankType::Island); }
  void ShowTab(TribeRankType kind);
  void InitTribeList();
  void UpdateTribeList(const std::vector<TribeRankInfo>& entries);
  void AddOwnRow();
  void SlideInLastRow(UIRankTribeItem& row) const;

  void UpdateGetRankRewards();
  void ShowRankNames(int rank);
  void OnClickGetRewardItem();
  void UpdateTabRewardList();  // opens the table of rewards if it is closed, and closes it if it is open
  void OnClickPK();

  Ref<SceneObject> ContentRoot;
  std::vector<Ref<Button>> TabBtnList;
  std::vector<TribeRankType> TabCurTypesList;                     // the ranking that each tab shows
  std::vector<Template<UIRankTribeItem>> PrefabTribeBarItemList;  // the template for the rows of each ranking
  int MaxCount = 30;
  float m_item_height = 80;

  Ref<SceneObject> MyPKRewardRoot, RewardTable;
  Ref<Label> UILabelRemainCount, UILabelStars, UILabelClaim;
  Ref<Label> UILabelYestedayRank, UILabelYestedayName, UILabelNextRank, UILabelNextName;
  std::vector<Ref<UIPriceItem>> RewardItemList;
  Template<UIRankRewardItem> PrefabRewardTabItem;
  Ref<Grid> RewardRootGameObject;
  Ref<UITotalBattlePointInfo> MyBattlePointRoot;
  Ref<UIStarRankInfo> MyStarRankInfo;
  Ref<UIIslandRankInfo> MyIslandInfo;

  TribeRankType m_rank_type = TribeRankType::PK;
  Template<UIRankTribeItem> m_prefab_item;
  RowList<UIRankTribeItem> m_cur_content_list;
  RowList<UIRankRewardItem> m_reward_rows;

  FIELDS(UIRankBoard, ContentRoot, TabBtnList, TabCurTypesList, PrefabTribeBarItemList, MaxCount, m_item_height)
  OPTIONAL_FIELDS(UIRankBoard, MyPKRewardRoot, RewardTable, UILabelRemainCount, UILabelStars, UILabelClaim,
                  UILabelYestedayRank, UILabelYestedayName, UILabelNextRank, UILabelNextName, RewardItemList,
                  PrefabRewardTabItem, RewardRootGameObject, MyBattlePointRoot, MyStarRankInfo, MyIslandInfo)
  OPERATIONS(UIRankBoard, OnClkPKtab, OnClkStar, OnClkBattlePoint, OnClkIsland, OnClickGetRewardItem,
             UpdateTabRewardList, OnClickPK)
};
