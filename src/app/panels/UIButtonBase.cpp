#include "app/panels/UIButtonBase.h"

#include "app/Common.h"

COMPONENT(UIButtonBase)
COMPONENT(UIButtonCheckbox)

void UIButtonBase::Created() {
  m_button = Object().GetOrAdd<Button>();
  m_sprite_name = m_button->NormalSprite();
  if (UILabelName) m_org_label_color = UILabelName->Color();
  if (UISpriteHighlight) UISpriteHighlight->Object().Show(false);
}

void UIButtonBase::OnClick() { Common::PlaySound(m_enabled ? AudioOnClick : AudioOnClickDisable); }

void UIButtonBase::SetEnable(bool enabled) {
  m_enabled = enabled;
  UpdateLook();
}

void UIButtonBase::SetHighlight(bool highlighted) {
  m_highlight = highlighted;
  UpdateLook();
}

void UIButtonBase::UpdateLook() {
  m_button->ShowDisabled(!m_enabled);
  const bool highlighted = m_enabled && m_highlight;
  if (UILabelName) UILabelName->SetColor(highlighted ? ColorHighlight : m_org_label_color);
  ShowSprite(m_sprite_name + (highlighted ? OnHighlightExt : ""));
  SetShown(UISpriteHighlight, m_highlight);
}

void UIButtonBase::ShowSprite(const std::string& name) {
  if (name == m_button->NormalSprite()) return;
  m_button->SetNormalSprite(name);
  Sprite* sprite = dynamic_cast<Sprite*>(m_button->Target());
  if (sprite && sprite->Type() == SpriteType::Simple) sprite->TakeNaturalSize();
}

void UIButtonBase::SetVisible(bool visible) {
  if (TweenScale* scale = Get<TweenScale>()) {
    scale->Play(visible);
  } else {
    Object().Show(visible);
  }
}

void UIButtonBase::SetNumsInicator(int count) {
  if (UINumsIndicator) UINumsIndicator->UpdateNums(count);
}

void UIButtonCheckbox::OnClick() {
  UIButtonBase::OnClick();
  Checked = !Checked;
  ShowSprite(Checked ? CheckedSpriteName : NormalSprite());
}
