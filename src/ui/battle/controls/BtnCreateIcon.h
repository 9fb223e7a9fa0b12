#pragma once

#include "platform/ui/Ui.h"

// Base of the buttons for warriors and skills in a battle. Holding a button shows a description.
class BtnCreateIcon : public Component {
 public:
  // Raised after a tap on any enabled button, except in the arena. `has_acted` is false if the tap has had no effect.
  static inline Event<BtnCreateIcon&, bool /*has_acted*/> OnBtnIsClicked;
  // Raised after one of these buttons has sent out a fighter or tried a skill, by a tap or in automatic play.
  static inline Event<BtnCreateIcon&, bool /*has_acted*/> OnBtnDoAction;
  Event<BtnCreateIcon&, bool /*has_acted*/> OnBtnClicked;  // like OnBtnIsClicked, but only for taps on this button
  Event<BtnCreateIcon&, bool /*enabled*/> OnBtnEnabled;    // raised when this button was enabled or disabled

  int ID = 0;  // row ID of the warrior or skill
  float CooldownTime = 0;
  Ref<Button> UIBtnClick;

  bool Enable() const { return m_cur_enable; }
  bool StopWork() const { return m_stop_work; }  // whether a lesson for new players has switched the button off
  void SetStopWork(bool stop_work);
  bool IsCooling() const { return m_cd_time > 0; }
  void OnClickAction();
  virtual bool DoAction() = 0;

 protected:
  void Created() override;
  void Step(float seconds) override;
  void Destroyed() override;
  virtual void ShowTips() = 0;
  virtual bool ShowsReadyEffect() const { return true; }
  virtual void UpdateIconStatus();

  void Initial(const std::string& name, const std::string& icon_name);
  void SetNums(int nums) { SetText(UILabelNums, nums); }
  void SetEnable(bool enable);
  void SetCooldown(float seconds_left);
  float CooldownLeft() const { return m_cd_time; }

  Ref<Sprite> UISpriteIcon, UISpriteCover, UISpriteBG;
  Ref<Label> UILabelNums, UILabelName, UILabelCD;

 private:
  void OnPress(bool press);

  bool m_cur_enable = false, m_stop_work = false;
  float m_cd_time = 0;
  bool m_cur_is_press = false, m_cur_is_hold = false;
  float m_cur_press_tick = 0;  // seconds of real time since the button was pressed
  Ref<SceneObject> m_ready_effect;

  Template<SceneObject> PrefabEffectReady;

  FIELDS(BtnCreateIcon, UIBtnClick, UISpriteIcon)
  OPTIONAL_FIELDS(BtnCreateIcon, UISpriteCover, UISpriteBG, UILabelNums, UILabelName, UILabelCD, PrefabEffectReady)
};
