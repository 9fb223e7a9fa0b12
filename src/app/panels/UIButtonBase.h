#pragma once

#include <string>

#include "app/widgets/UINums.h"

// Adds a name, a highlight and a badge to the button on the same object.
class UIButtonBase : public Component {
 public:
  Event<bool /*pressed*/> OnPressButton;
  int ObjectID = 0;  // the owner of the button can store an id here

  void SetEnable(bool enabled);  // a disabled button looks grey, but still reports clicks
  void SetHighlight(bool highlighted);
  // Shows or hides the button. If it has a TweenScale, plays this animation, forwards to show the button and backwards
  // to hide it. Otherwise the button appears or disappears at once.
  void SetVisible(bool visible);
  void SetNumsInicator(int count);
  void SetName(const std::string& name) { SetText(UILabelName, name); }

  Button& UIBtnMsgClick() const { return *m_button; }

 protected:
  void Created() override;
  void Pressed(bool pressed) override { OnPressButton(pressed); }
  void Clicked() override { OnClick(); }
  virtual void OnClick();

  void ShowSprite(const std::string& name);
  const std::string& NormalSprite() const { return m_sprite_name; }

 private:
  void UpdateLook();

  std::string AudioOnClick = "Sounds/ButtonClick", AudioOnClickDisable = "Sounds/Warning";
  std::string OnHighlightExt;  // is appended to the name of the sprite while the button is highlighted
  Color ColorHighlight{1, 1, 0};
  Ref<Label> UILabelName, UILabelTips;
  Ref<Sprite> UISpriteIcon, UISpriteHighlight;
  Ref<UINums> UINumsIndicator;

  Ref<Button> m_button;
  std::string m_sprite_name;
  Color m_org_label_color;
  bool m_enabled = true, m_highlight = false;

  FIELDS(UIButtonBase, AudioOnClick, AudioOnClickDisable, OnHighlightExt, ColorHighlight, UILabelName)
  OPTIONAL_FIELDS(UIButtonBase, UILabelTips, UISpriteIcon, UISpriteHighlight, UINumsIndicator)
};

// A button that is on or off. Each tap switches it, and changes its sprite.
class UIButtonCheckbox : public UIButtonBase {
 public:
  bool Checked = false;

 private:
  void OnClick() override;

  std::string CheckedSpriteName;
  FIELDS(UIButtonCheckbox, Checked, CheckedSpriteName)
};
