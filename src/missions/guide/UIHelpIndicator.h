#pragma once

#include <optional>

#include "app/Common.h"
#include "missions/guide/Holds.h"
#include "platform/ui/Ui.h"

class GameBehaviour;

// The hand that points at a button, or at something in the world, until the player taps that. It hangs on the UI layer
// and follows its target, so that no list cuts it off, and is seen only while a finger can reach the target.
class UIHelpIndicator : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline bool IsAskedFor = false;  // the player wants to be led: it points at buttons at every grade
  static constexpr int LastGuidedGrade = 10;

  Event<GameBehaviour&> OnIndicatorDestroy;  // the target in the world was tapped
  Event<> OnAnimationFinish;                 // each slide of the hand

  void Create(GameBehaviour& target);
  void Create(Button& target, bool point_left, const Vec3& pos, bool permanent, bool mask);
  void SetBindCamera(float delay);          // the camera goes to the target in that time, and follows it
  void PlayAnimation(SceneObject* tapped);  // slides and taps from now on; what is tapped swells
  void CloseUI();
  void FinishIndicator();
  bool IsSeen() const { return m_spot.has_value(); }
  bool IsScrolledAway() const;  // the player has seen it, and looks around

  bool CoverMask = false;  // nothing but the button can be touched, Back is ignored and a fight stands still
  Ref<GameBehaviour> MyTarget;
  Ref<Button> MyUITarget;

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 2; }  // after all that moves its target
  void Destroyed() override { Release(); }

  SceneObject* Target() const;
  bool HasTargetArrived();
  Rect SeenPartOfTarget() const;  // in the measure of the scene
  void LiftOverCover(SceneObject& button);
  void FindSpot();
  void Follow();
  void TurnHand();
  void FlyIn();
  void Show(bool shown);
  void StopCovering();
  void Release();

  void PlayClick();
  void OnTweenPositionFinish();
  void OnClickCoverMask();

  Ref<Sprite> UISpriteBG;  // covers the screen
  Ref<Sprite> UISpriteHand;
  Ref<SceneObject> HandRoot;   // is mirrored to keep the hand on the screen
  Ref<SceneObject> Fingertip;  // shown once the hand has arrived
  Ref<Widget> Spotlight;       // darkens all around the button
  Ref<Panel> UIPanelThis;      // with it the button is lifted over the cover
  Ref<TweenPosition> TweenPositionStart, m_tp_dragging;
  Template<SceneObject> PrefabEffectClick;
  float Duration = 1;  // of a cycle, without a slide
  float EffectDelay = 0.5f;
  bool ClickAfterTweenPosition = false;

  bool m_has_target = false, m_has_destroy = false, m_has_flown_in = false;
  bool m_point_left = true;
  Vec2 m_offset;
  std::optional<Vec2> m_spot;  // where the target can be touched, from 0 to 1 across what is seen of it
  float m_until_search = 0;
  Common::GameState m_seen_at;
  std::optional<Vec2> m_last_place;  // of the target on the screen, while it is still arriving
  bool m_has_arrived = false;
  Ref<TapEar> m_ear;
  Ref<SceneObject> m_cur_button_obj;
  Vec3 m_org_button_scale;
  TimedCall m_cycle;
  std::vector<Lift> m_lifts;
  BattleHold m_hold;

  FIELDS(UIHelpIndicator, CoverMask, PrefabEffectClick, Duration, EffectDelay, ClickAfterTweenPosition)
  OPTIONAL_FIELDS(UIHelpIndicator, UISpriteBG, UISpriteHand, HandRoot, Fingertip, Spotlight, UIPanelThis,
                  TweenPositionStart, m_tp_dragging)
  OPERATIONS(UIHelpIndicator, OnClickCoverMask)
};
