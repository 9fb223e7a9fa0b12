/*
 * Fills a popup from a tribe in Create and then leaves its values alone until a click or a drag
 * destroys it. ShowExperience is static and takes its label and bar as arguments, so it works
 * without a popup.
 */
#include "ui/home/hud/UITribeTips.h"

#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/TribeRows.h"
#include "model/tribe/TribeInst.h"
#include "ui/common/UIOnDragClose.h"
#include "ui/seamap/map/UITaskDrag.h"
#include "world/DragController.h"

COMPONENT(UITribeTips)

UITribeTips* UIManager::ShowPopTribeTips(TribeInst& tribe, SceneObject* parent) {
  UITribeTips* tips = Add<UITribeTips>({.Parent = parent}, tribe);
  if (tips) tips->Object().Position = {110, -30, 0};
  return tips;
}

void UITribeTips::Start() {
  Object().GetOrAdd<UIOnDragClose>();
  const auto close = [this] { Object().Destroy(); };
  Listen(DragController::OnDragControlClick, close);
  Listen(UITaskDrag::OnTaskBoardOnClick, close);
  Listen(UITaskDrag::OnTaskBoardOnDrag, close);
}

void UITribeTips::Create(const TribeInst& tribe) {
  SetText(UILabelGrade, tribe.Grade);
  SetText(UILabelStar, tribe.Star);
  ShowExperience(tribe, UILabelExp, UISliderExp);
}

float UITribeTips::ShowExperience(const TribeInst& tribe, const Ref<Label>& label, const Ref<ProgressBar>& bar) {
  const TribeGradeExpData* next = tribe.NextGradeExpData();
  // Without a next grade, needed is 0 and the label shows only the experience. With Exp 20 and
  // NeedExp 50, it reads "20/50" and the bar gets 0.4.
  const int needed = next ? next->NeedExp : 0;
  SetText(label, next ? "{0}/{1}" : "{0}", tribe.Exp, needed);
  SetValue(bar, Fraction(tribe.Exp, needed));
  return Fraction(tribe.Exp, needed);
}
