/*
 * Fills labels from the arguments of Create and keeps no copy of them, so a later call replaces
 * the texts.
 */
#include "app/widgets/SmallTexts.h"

COMPONENT(UILockItem)
COMPONENT(UICommonPopInfo)
COMPONENT(UISimplyItem)
COMPONENT(UISlotNums)

void UILockItem::Create(const std::string& building_name, int grade, bool is_short) {
  // Both texts receive the name before the grade.
  SetText(UILabelGrade, Texts::Get(is_short ? "NeedBuildinGradeShort" : "NeedBuildinGrade"), building_name, grade);
}

void UICommonPopInfo::Create(const std::string& name, const std::string& info) {
  SetText(UILabelName, name);
  SetText(UILabelInfo, info);
}

void UISimplyItem::Create(const std::string& name, int nums) {
  SetText(UILabelName, name);
  SetText(UILabelNums, nums);
}
