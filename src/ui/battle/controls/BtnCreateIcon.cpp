#include "ui/battle/controls/BtnCreateIcon.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"

COMPONENT(BtnCreateIcon)

void BtnCreateIcon::Created() {
  SetCooldown(0);
  UpdateIconStatus();
  if (!UIBtnClick) return;
  Listen(UIBtnClick->OnClick, &BtnCreateIcon::OnClickAction);
  Listen(UIBtnClick->OnPress, &BtnCreateIcon::OnPress);
}

void BtnCreateIcon::Destroyed() { OnPress(false); }

void BtnCreateIcon::Initial(const std::string& name, const std::string& icon_name) {
  SetText(UILabelName, name);
  SetSprite(UISpriteIcon, icon_name);
}

// Called when the button is pressed or released. If the player holds it for a moment, Step shows the description of the
// warrior or skill. The release closes the description.
void BtnCreateIcon::OnPress(bool press) {
  m_cur_is_press = press;
  m_cur_press_tick = 0;
  if (m_cur_is_hold) CommonNetwork::ClosePopTips();
  m_cur_is_hold = false;
}

// Shows the description of the warrior or skill when the button has been held for a moment.
void BtnCreateIcon::Step(float) {
  constexpr float HoldSeconds = 0.1f;
  if (!m_cur_is_press || m_cur_is_hold) return;
  m_cur_press_tick += Engine::RealFrameTime();
  if (m_cur_press_tick < HoldSeconds) return;
  m_cur_is_hold = true;
  ShowTips();
}

void BtnCreateIcon::OnClickAction() {
  const bool only_watches = BattleInfo::Instance().CurCombatType == CombatType::PK;  // in the arena
  if (only_watches || !m_cur_enable || m_stop_work || IsCooling()) return;
  const bool has_acted = DoAction();
  OnBtnClicked(*this, has_acted);
  OnBtnIsClicked(*this, has_acted);
}

void BtnCreateIcon::SetCooldown(float seconds_left) {
  m_cd_time = std::max(seconds_left, 0.0f);
  SetText(UILabelCD, IsCooling() ? Common::GetTimeStringBySeconds(CeilToInt(m_cd_time)) : "");
  if (UISpriteCover) UISpriteCover->SetFill(Fraction(m_cd_time, CooldownTime));
}

void BtnCreateIcon::SetStopWork(bool stop_work) {
  m_stop_work = stop_work;
  UpdateIconStatus();
}

void BtnCreateIcon::SetEnable(bool enable) {
  if (enable == m_cur_enable) return;
  m_cur_enable = enable;
  UpdateIconStatus();
  OnBtnEnabled(*this, enable);
}

// Makes the button dark while it cannot be used. A usable button glows if ShowsReadyEffect returns true. A dark button
// still receives touches, so that it can show its description.
void BtnCreateIcon::UpdateIconStatus() {
  const bool can_act = m_cur_enable && !m_stop_work;
  const Color light = can_act ? Palette::White : Color{0.5f, 0.5f, 0.55f};
  SetColor(UISpriteIcon, light);
  SetColor(UISpriteBG, light);
  const bool glows = can_act && ShowsReadyEffect();
  if (glows && !m_ready_effect && UIBtnClick) m_ready_effect = PrefabEffectReady.Create(&UIBtnClick->Object());
  SetShown(m_ready_effect, glows);
}
