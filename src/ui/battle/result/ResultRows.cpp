#include "ui/battle/result/ResultRows.h"

#include "battle/BattleManager.h"
#include "data/rows/AvatarRows.h"
#include "ui/common/Portraits.h"

COMPONENT(UIFailTips)
COMPONENT(UIAvatarResultItem)
COMPONENT(UIAvatarResultItemAddExp)

namespace {

// The warrior's experience as a share (0 to 1) of what his next grade needs. 1 if there is no next grade.
float ShareOfGrade(const AvatarInst& avatar) {
  const RoleGradeExpData* next = avatar.NextGradeExpData();
  return next ? Fraction(avatar.Exp, next->NeedExp) : 1;
}

}  // namespace

void UIFailTips::Create(int index) {
  const auto text = [index](const char* key) { return Texts::Get(key + std::to_string(index)); };
  SetText(UILabelTitle, text("FailTipTitle"));
  SetText(UILabelInfo, text("FailTipInfo"));
  SetSprite(UISpriteIcon, text("FailTipIcon"));
}

// Shows what the warrior's units have done, with a portrait and a number for each kind of enemy that they have killed.
void UIAvatarResultItem::Create(const AvatarInst& avatar, const AvatarResult& result) {
  SetSprite(UISpriteIcon, avatar.MyData() ? avatar.MyData()->Icon : "");
  SetText(UILabelName, EscapeMarkup(avatar.Name));
  SetText(UILabelGrade, avatar.Grade);
  SetValue(UISliderExp, ShareOfGrade(avatar));
  SetText(UILabelSpawnCount, result.SpawnCount);
  SetText(UILabelKillCount, result.KillCount);
  SetText(UILabelDeathCount, result.DeathCount);
  m_victims.Rebuild(PrefabVictim, VictimRoot, result.Victims, [](Sprite& portrait, const auto& victim) {
    const auto [proto_id, count] = victim;
    ShowPortrait(portrait, proto_id);
    SetText(portrait.GetBelow<Label>(), count);
  });
}

// Shows the warrior's results and adds the experience to his record at once. After the delay, the bar starts to grow
// from 0 to his new experience.
void UIAvatarResultItemAddExp::Create(AvatarInst& avatar, const AvatarResult& result, int exp, float delay) {
  constexpr float SecondsPerStep = 0.02f;
  UIAvatarResultItem::Create(avatar, result);
  SetValue(UISliderExp, 0);
  m_shown_grade = avatar.Grade;
  avatar.AddExp(exp);
  m_new_grade = avatar.Grade;
  m_new_share = ShareOfGrade(avatar);
  if (UISliderExp) m_growing = Every(delay, SecondsPerStep, &UIAvatarResultItemAddExp::Grow);
}

// One step of the bar's animation. For each new grade, the bar becomes full and starts again from 0.
void UIAvatarResultItemAddExp::Grow() {
  constexpr float StepWidth = 0.02f;
  const bool is_last_grade = m_shown_grade >= m_new_grade;
  const float goal = is_last_grade ? m_new_share : 1;
  const float shown = UISliderExp->Value();
  if (shown < goal) {
    UISliderExp->SetValue(std::min(shown + StepWidth, goal));
  } else if (is_last_grade) {
    m_growing.Cancel();
  } else {
    ++m_shown_grade;
    SetText(UILabelGrade, m_shown_grade);
    UISliderExp->SetValue(0);
    if (TweenScaleGrade) TweenScaleGrade->Restart();
  }
}
