/*
 * Writes the tribe's grade once, when the panel starts; without a tribe, the label stays
 * untouched.
 */
#include "ui/home/buildings/UITribeUpgraded.h"

#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"

COMPONENT(UITribeUpgraded)

void UITribeUpgraded::Start() {
  UIBuilding::Start();
  if (const TribeInst* tribe = AccountInfo::MyTribe())
    SetText(UILabelGrade, "{0}{1}", tribe->Grade, Texts::Get("Grade"));
}
