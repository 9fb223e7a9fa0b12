#pragma once

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/common/TribeFetch.h"

class CombatInst;
class UINums;
class UIPriceItem;

// Base class of list entries that report an attack by or on the player, with buttons to replay the battle and to take
// revenge.
class UICombatRow : public Component {
 public:
  RecordPtr<CombatInst> MyInst;

 protected:
  void Bind(CombatInst& combat);
  bool IsWon() const;  // whether the player has won, as attacker or as defender
  std::string RivalName() const;
  std::string Outcome() const;
  ProductStacks Loot() const;
  void ShowDefenceDiamonds(const Ref<Label>& label) const;
  void OnClickReplay();
  virtual void BeginReplay();
  void OnClickRevenge();  // leads to a fight against the attacker, or to the island that the player has lost

 private:
  bool IsIslandLost() const;
  void LeadToLostIsland() const;

  Ref<Label> UILabelDatetime;
  Ref<Button> UIBtnReplay;
  TribeFetch m_fetch;

  FIELDS(UICombatRow, UILabelDatetime, UIBtnReplay)
  OPERATIONS(UICombatRow, OnClickReplay, OnClickRevenge)
};

// An entry of UICombatList: reports an attack by or on the player. Showing the entry marks the report as read.
class UICombatTips : public UICombatRow {
 public:
  static inline Event<CombatInst&> OnGetCombatReward;
  static inline Event<CombatInst&> OnCombatChecked;  // raised when a report was marked as read

  void Create(CombatInst& combat);
  void UpdateStatus();

 private:
  void BeginReplay() override;
  void OnClickGetReward();
  void OnClickClose() { Object().Destroy(); }

  Ref<Label> UILabelTitle, UILabelDiamonds, UILabelEnermyName;
  Ref<Sprite> UISpriteResult;
  Ref<SceneObject> RewardRoot, NewMark;
  Ref<Button> UIBtnRevenge;
  Ref<Grid> ResourceRoot;
  Template<UIPriceItem> PrefabResourceItem;

  RowList<UIPriceItem> m_resource_obj_list;

  FIELDS(UICombatTips, UILabelTitle, UILabelDiamonds, UILabelEnermyName)
  OPTIONAL_FIELDS(UICombatTips, UISpriteResult, RewardRoot, NewMark, ResourceRoot, PrefabResourceItem, UIBtnRevenge)
  OPERATIONS(UICombatTips, OnClickGetReward, OnClickClose)
};

// A short report of an attack by or on the player. Such reports are in the list of messages (UIMessageList), and beside
// the list that ranks players by their stars (UIStarRankInfo).
class UIMessageCombatItem : public UICombatRow {
 public:
  // Raised at a tap, before the entry's "unread" badge is removed.
  static inline Event<UIMessageCombatItem&> OnClickCombatItem;

  void Create(CombatInst& combat);

  Ref<UINums> UINumsCount;

 private:
  void OnClick();

  Ref<Label> UILabelMessage, UILabelName, UILabelRewardTitle, UILabelDefenceDiamonds;
  Ref<Sprite> UISpriteBG;
  Ref<SceneObject> RewardRoot;
  Template<UIPriceItem> PrefabPriceItem;

  RowList<UIPriceItem> m_goods;

  FIELDS(UIMessageCombatItem, UILabelMessage, UILabelName)
  OPTIONAL_FIELDS(UIMessageCombatItem, UILabelRewardTitle, UILabelDefenceDiamonds, UISpriteBG, RewardRoot,
                  PrefabPriceItem, UINumsCount)
  OPERATIONS(UIMessageCombatItem, OnClick)
};
