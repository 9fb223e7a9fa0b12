#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// Base of all panels that open over the world or over another panel. UIManager opens them. Each closes by its close
// button, the Back key, a touch of the world or of its mask, and is then destroyed at the end of the frame.
//
// Those who override a hook or an operation call the base's, too.
class UIGameBehavier : public Component {
 public:
  static inline Event<UIGameBehavier&> OnUIBehavierOpened;  // also when it is shown again
  static inline Event<UIGameBehavier&> OnUIBehavierClosed;  // also when it is hidden

  // The panel is about something in the world. A touch of that does not close it.
  void Create(Component* owner) { m_owner = owner; }

  bool IsOpened() const { return m_is_opened; }
  long CreatedIn() const { return m_created_in; }  // a frame
  bool IsHeardToClose() const { return IsDying() && m_was_visible && !AudioOnDestroy.empty(); }
  virtual void SetUIVisible(bool visible);
  virtual void Refresh();  // shows a hidden panel again, with its motions

  virtual void CloseUI();
  void CloseUIForce();
  virtual void OnClickBtnClose() { CloseUI(); }
  virtual void OnDragControlClick(SceneObject* clicked);  // the world was tapped

  Ref<UIGameBehavier> ParentUIObj;  // closes together with this one

 protected:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  // Covers what is behind the panel for as long as it is open. A touch there closes it, unless the mask is transparent.
  void ShowMask(bool transparent = false);
  virtual void CloseMask();

  virtual void OnTweenStartFinished() {}  // the motion of the first Refresh has ended
  virtual void DestroyUI() { Object().Destroy(); }

  Ref<Button> UIBtnClose;

 private:
  void PlayOpenTweens();
  void OnTwEndFinish() { Object().Destroy(); }  // for a template whose panel ends with a motion

  std::string AudioOnCreate = "Sounds/PanelOpen", AudioOnDestroy = "Sounds/PanelClose";
  Ref<Component> m_owner;
  std::vector<Ref<Tween>> m_tw_on_start;
  long m_created_in = 0;
  bool m_is_opened = true;
  bool m_was_visible = false;  // at least once; a panel that nobody has seen closes without a sound
  bool m_show_mask = false, m_mask_trans = false;
  bool m_has_bind_tw_finish = false;
  bool m_do_openclose_anim = true;

  FIELDS(UIGameBehavier, UIBtnClose, AudioOnCreate, AudioOnDestroy)
  OPERATIONS(UIGameBehavier, OnClickBtnClose, CloseUI, OnTwEndFinish)
};
