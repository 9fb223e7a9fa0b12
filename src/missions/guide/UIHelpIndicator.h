#pragma once

#include <optional>

#include "app/Common.h"
#include "missions/guide/Holds.h"
#include "platform/ui/Ui.h"

class GameBehaviour;

// The guide hand: points at a button, or at something in the world, until the player taps it. There is at most one; see
// Common::ShowUIPointer and Common::ShowIndicator. The hand is visible only while the player can tap its target. It is
// a child of the UI layer and follows the target, because a scrolling list would cut off a hand of its own.
class UIHelpIndicator : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // Up to this tribe grade the hand points at buttons by itself, later only if the player has asked to be guided.
  static constexpr int LastGuidedGrade = 10;
  static inline bool IsAskedFor = false;

  Event<GameBehaviour&> OnIndicatorDestroy;  // the player has tapped the target, which is no button
  Event<> OnAnimationFinish;                 // the hand has slid to its target once

  void Create(GameBehaviour& target);
  void Create(Button& target, bool point_left, const Vec3& pos, bool permanent, bool mask);
  void SetBindCamera(float delay);  // the camera glides to the target for that many seconds, then follows it
  // Repeats the movement of the hand: it slides to the target and taps. The object, if any, swells with each tap.
  void PlayAnimation(SceneObject* tapped);
  void CloseUI();
  void FinishIndicator();
  bool IsSeen() const { return m_spot.has_value(); }
  // The player has seen the target, and has scrolled it out of sight to look around.
  bool IsScrolledAway() const;

  // While this hand is shown, only its target can be tapped, the Back key does nothing, and a battle is paused.
  bool CoverMask = false;
  Ref<GameBehaviour> MyTarget;
  Ref<Button> MyUITarget;

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 2; }  // after everything that can move the target
  void Destroyed() override { Release(); }

  SceneObject* Target() const;
  bool HasTargetArrived();
  Rect SeenPartOfTarget() const;  // in scene coordinates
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

  Ref<Sprite> UISpriteBG;  // covers the screen, with CoverMask
  Ref<Sprite> UISpriteHand;
  Ref<SceneObject> HandRoot;   // mirrored where the hand would leave the screen
  Ref<SceneObject> Fingertip;  // place of the tap effect
  Ref<Widget> Spotlight;       // darkens everything around the target
  Ref<Panel> UIPanelThis;      // if present, the target button is raised above the cover
  Ref<TweenPosition> TweenPositionStart, m_tp_dragging;
  Template<SceneObject> PrefabEffectClick;
  float Duration = 1;  // seconds between two movements of the hand
  float EffectDelay = 0.5f;
  bool ClickAfterTweenPosition = false;

  bool m_has_target = false, m_has_destroy = false, m_has_flown_in = false;
  bool m_point_left = true;
  Vec2 m_offset;
  // Where the hand points, from 0 to 1 across the visible part of the target. Empty while the target cannot be tapped.
  std::optional<Vec2> m_spot;
  float m_until_search = 0;
  Common::GameState m_seen_at;       // home or sea map, where the player has seen the target last
  std::optional<Vec2> m_last_place;  // the target's position at the last search, to see whether it still moves
  bool m_has_arrived = false;
  Ref<TapListener> m_tap_listener;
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
