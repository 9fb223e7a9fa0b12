#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// Base of most panels that open over the scene or over another panel. An overriding function usually has to call the
// overridden one, too.
class UIGameBehavier : public Component {
 public:
  static inline Event<UIGameBehavier&> OnUIBehavierOpened;  // raised when a panel opens or is shown again
  static inline Event<UIGameBehavier&> OnUIBehavierClosed;  // raised when a panel is hidden, or closed by CloseUI

  void Create(Component* owner) { m_owner = owner; }  // a tap on the owner does not close the panel

  bool IsOpened() const { return m_is_opened; }
  long CreatedIn() const { return m_created_in; }  // the frame in which the panel was created
  bool IsClosingWithSound() const { return IsDying() && m_was_visible && !AudioOnDestroy.empty(); }
  virtual void SetUIVisible(bool visible);
  virtual void Refresh();  // shows a hidden panel again, with sound and opening animation

  virtual void CloseUI();
  void CloseUIForce();
  virtual void OnClickBtnClose() { CloseUI(); }
  // Called when the player taps on the scene, outside of all panels. `clicked` is the object that he has tapped on, or
  // null.
  virtual void OnDragControlClick(SceneObject* clicked);

  Ref<UIGameBehavier> ParentUIObj;  // another panel, which CloseUI closes as well

 protected:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  // Covers everything behind the panel while it is open. A tap there calls OnClickBtnClose, unless the mask is
  // transparent.
  void ShowMask(bool transparent = false);
  virtual void CloseMask();

  // Called once: when Refresh() has shown a hidden panel again for the first time, after its opening animation.
  virtual void OnTweenStartFinished() {}
  virtual void DestroyUI() { Object().Destroy(); }

  Ref<Button> UIBtnClose;

 private:
  void PlayOpenTweens();
  void OnTwEndFinish() { Object().Destroy(); }  // a template can call it at the end of a closing animation

  std::string AudioOnCreate = "Sounds/PanelOpen", AudioOnDestroy = "Sounds/PanelClose";
  Ref<Component> m_owner;
  std::vector<Ref<Tween>> m_opening_tweens;
  long m_created_in = 0;
  bool m_is_opened = true;
  bool m_was_visible = false;  // the panel has been on the screen; otherwise it closes without a sound
  bool m_has_mask = false, m_is_mask_transparent = false;
  bool m_listens_to_opening = false;
  bool m_is_animated = true;

  FIELDS(UIGameBehavier, UIBtnClose, AudioOnCreate, AudioOnDestroy)
  OPERATIONS(UIGameBehavier, OnClickBtnClose, CloseUI, OnTwEndFinish)
};
