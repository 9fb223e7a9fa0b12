#pragma once

#include <map>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "ui/common/UIProductBase.h"

class AvatarInst;
class UIWarriorItemInfo;

// Raises a warrior by several grades at once. The player steps through those that the stock reaches, and sees what
// each costs.
class UIWarriorLevelUpConfirm : public UIProductBase {
 public:
  using Place = UIWarriorItemInfo;
  static inline Event<UIWarriorLevelUpConfirm&, bool /*opened*/> OnUIWarriorLevelUpConfirmOpened;
  static inline Event<> OnUIClickGradeUp;  // experience has been used

  void Create(AvatarInst& avatar_inst);

  RecordPtr<AvatarInst> MyAvatarInst;
  Ref<Button> UIBtnConfirm;

 private:
  enum class Tip { NoStock, NoHigherGrade, Cost };  // in the order of UILabelsList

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
  std::vector<Ref<UIPriceItem>> SoulItemList;  // the last is never used
  std::vector<Ref<Label>> UILabelsList;

  std::map<int, ProductStacks> m_plan;  // what each grade within reach costs
  int m_target_grade = 0;               // 0 while there is none

  OPTIONAL_FIELDS(UIWarriorLevelUpConfirm, UIWarriorIcon, UITargetLevellLabel, UIBtnConfirm, UIBtnAddTargetLevel,
                  UIBtnReduceTargetLevel, SoulItemList, UILabelsList)
  OPERATIONS(UIWarriorLevelUpConfirm, OnClickAddWarriorTargetLevel, OnClickReduceWarriorTargetLevel,
             OnClickWarriorLevelUp)
};
