#pragma once

#include <map>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "ui/common/UIProductBase.h"

class AvatarInst;
class UIWarriorItemInfo;

// Upgrades a warrior by one or more grades at once. The player chooses a grade that his souls can pay for, and sees
// what it costs.
class UIWarriorLevelUpConfirm : public UIProductBase {
 public:
  // This panel opens in the same place as the panel UIWarriorItemInfo. Opening one of the two closes the other.
  using Place = UIWarriorItemInfo;
  static inline Event<UIWarriorLevelUpConfirm&, bool /*opened*/> OnUIWarriorLevelUpConfirmOpened;
  static inline Event<> OnUIClickGradeUp;  // raised when this panel has given the warrior experience

  void Create(AvatarInst& avatar_inst);

  RecordPtr<AvatarInst> MyAvatarInst;
  Ref<Button> UIBtnConfirm;

 private:
  enum class Tip { NoStock, NoHigherGrade, Cost };  // the labels in UILabelsList, in that order

  void Start() override;
  void Destroyed() override;

  void SetTargetLevel(int grade);
  void SetLabelTips(Tip tip);
  void OnClickAddWarriorTargetLevel();
  void OnClickReduceWarriorTargetLevel();
  void OnClickWarriorLevelUp();

  Ref<Sprite> UIWarriorIcon;
  Ref<Label> UITargetLevellLabel;
  Ref<Button> UIBtnAddTargetLevel, UIBtnReduceTargetLevel;
  // Icons for the costs, one for each kind of soul. The template has one icon more than that, so the last one is never
  // used.
  std::vector<Ref<UIPriceItem>> SoulItemList;
  std::vector<Ref<Label>> UILabelsList;

  std::map<int, ProductStacks> m_costs;  // the grades that the player can choose, and what each costs
  int m_target_grade = 0;                // the chosen grade; 0 if there is none to choose

  OPTIONAL_FIELDS(UIWarriorLevelUpConfirm, UIWarriorIcon, UITargetLevellLabel, UIBtnConfirm, UIBtnAddTargetLevel,
                  UIBtnReduceTargetLevel, SoulItemList, UILabelsList)
  OPERATIONS(UIWarriorLevelUpConfirm, OnClickAddWarriorTargetLevel, OnClickReduceWarriorTargetLevel,
             OnClickWarriorLevelUp)
};
