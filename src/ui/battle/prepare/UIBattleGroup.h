#pragma once

#include <map>
#include <vector>

#include "data/rows/AvatarRows.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/common/cards/AvatarCardOwner.h"

class EffectBase;
class TribeInst;
class UIAvatarItem;
class UIFormationSlot;
class UIPopSelectAvatar;

// The panel in which the player chooses the warriors for his battles. With the layout UIBattleGroupHero.xml, he chooses
// heroes instead.
class UIBattleGroup : public AvatarCardOwner {
 public:
  using CardList = std::vector<Ref<UIAvatarItem>>;

  static inline Event<UIBattleGroup&, bool /*opened*/> OnUIBattleGroupOpened;
  static inline Event<UIBattleGroup&, bool /*is_add*/, AvatarInst&> OnUIBattleGroupChangePosition;

  // Puts the card's warrior on a free position. If all positions are taken, the player has to tap the warrior whom he
  // wants to replace.
  void DoSelectItem(UIAvatarItem& item);
  void DoShowInfo(UIAvatarItem& item);
  void CreateAvatarItemNewRecruit(AvatarInst& inst);

  const CardList& AvatarInstItemList() const { return m_avatarinst_item_list; }  // cards of the tribe's warriors
  const CardList& AvatarDataItemList() const { return m_avatardata_item_list; }  // cards of warriors to recruit
  const RowList<UIFormationSlot>& GroupSlotList() const { return m_group_slot_list; }
  const std::map<int, int>& GroupIDs() const { return m_group_ids; }  // the formation's warriors: row ID -> record ID

  bool CanDrag(const AvatarInst& avatar) const override;
  SceneObject* DragRoot() const override { return &Object(); }
  void OnRecruited(AvatarInst& inst) override { CreateAvatarItemNewRecruit(inst); }

  AvatarType MyAvatarType = AvatarType::Warrior;
  Ref<SceneObject> AvatarRoot;
  using UIGameBehavier::UIBtnClose;

 private:
  void Start() override;
  void Destroyed() override;

  void CreateSlots();
  void DoChangeGroup(int group_id, AvatarBattleType filter);
  std::vector<AvatarInst*> AvatarsByPosition() const;
  void ShowFormation();
  void ShowButtons();
  void ShowSkill();
  void OnClickGroup0() { DoChangeGroup(0, AvatarBattleType::None); }
  void OnClickGroup1() { DoChangeGroup(1, AvatarBattleType::None); }
  void OnClickGroup2() { DoChangeGroup(2, AvatarBattleType::None); }
  void OnClickBattleType0() { ChangeFilter(AvatarBattleType::None); }
  void OnClickBattleType1() { ChangeFilter(AvatarBattleType::Fighter); }
  void OnClickBattleType2() { ChangeFilter(AvatarBattleType::Shooter); }
  void OnClickBattleType3() { ChangeFilter(AvatarBattleType::Flying); }
  void ChangeFilter(AvatarBattleType filter);
  void OnClickSkillIcon();

  bool Place(AvatarInst& avatar, const UIFormationSlot& slot);
  void OnClickGroupSlot(UIFormationSlot& slot);
  void HighlightSlots();
  void EndChoice();
  void OnDragStart();
  void OnDragComplete(UIAvatarItem& pressed, UIAvatarItem& copy);
  UIFormationSlot* SlotUnderFinger(const UIAvatarItem& copy) const;

  // The list of cards (UIBattleGroupCards.cpp)
  bool IsOffered(const AvatarData* row) const;
  void RebuildCards();
  UIAvatarItem* AddCard(CardList& list, int proto_id);
  void AddOwnedCard(AvatarInst& avatar);
  void AddRecruitCard(const AvatarData& row);
  void ShowPrice(UIAvatarItem& card);
  void RemoveCard(int proto_id);
  void RenewCard(AvatarInst* avatar);
  static void SortCards(CardList& cards);
  void ArrangeCards();
  void OnClickAvatarItem(UIAvatarItem& card);
  void ClosePopSelect();

  Template<UIAvatarItem> PrefabAvatarItem;
  Template<UIFormationSlot> PrefabSlot;
  Template<UIPopSelectAvatar> PrefabPopSelect;
  Template<EffectBase> PrefabEffectWarrior;
  Ref<Grid> GroupRoot;
  Ref<SceneObject> SeparateLine;
  Ref<ScrollView> UIScrollViewItems;
  Ref<Label> UILabelPoint, UILabelFood, UILabelFoodAvg, UILabelFoodRecover, UILabelEmpty;
  Ref<Sprite> UISpriteSkill;
  std::vector<Ref<Button>> BtnGroupList, BtnBattleTypeList;
  std::vector<AvatarBattleType> BattleTypesList;
  Vec2 AvatarItemPosition{130, 180};  // distance from one card to the next, across and down

  RecordPtr<TribeInst> MyTribe;
  AvatarBattleType CurrentAvatarBattleType;
  RowList<UIFormationSlot> m_group_slot_list;
  CardList m_avatarinst_item_list, m_avatardata_item_list;
  std::map<int, int> m_group_ids;
  // The warrior that the player wants to add to a full formation. Null once the player has chosen the position for this
  // warrior, or has given up the choice.
  RecordPtr<AvatarInst> m_chosen;
  Ref<UIPopSelectAvatar> m_pop_select_avatar;
  std::vector<Ref<EffectBase>> m_item_effects;

  FIELDS(UIBattleGroup, MyAvatarType, AvatarItemPosition, BattleTypesList, PrefabAvatarItem, PrefabSlot,
         PrefabPopSelect, AvatarRoot, GroupRoot, UILabelPoint)
  OPTIONAL_FIELDS(UIBattleGroup, PrefabEffectWarrior, SeparateLine, UIScrollViewItems, UILabelFood, UILabelFoodAvg,
                  UILabelFoodRecover, UISpriteSkill, BtnGroupList, BtnBattleTypeList, UILabelEmpty)
  OPERATIONS(UIBattleGroup, OnClickGroup0, OnClickGroup1, OnClickGroup2, OnClickBattleType0, OnClickBattleType1,
             OnClickBattleType2, OnClickBattleType3, OnClickSkillIcon)
};
