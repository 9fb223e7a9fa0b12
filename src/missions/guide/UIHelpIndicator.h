#pragma once

#include <optional>

#include "app/Common.h"
#include "missions/guide/Holds.h"
#include "platform/ui/Ui.h"

class GameBehaviour;

// The guide hand. It points at a button, or at something in the world, until the player taps the target.
class UIHelpIndicator : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // Up to this grade of the tribe, the hand points at buttons without being asked. Later it only does so if the player
  // has asked to be guided (IsAskedFor).
  static constexpr int LastGuidedGrade = 10;
  static inline bool IsAskedFor = false;

  // Raised when the hand disappears because OnClick was called for its target in the world, such as a building.
  Event<GameBehaviour&> OnIndicatorDestroy;
  Event<> OnAnimationFinish;  // raised after each movement of the hand

  void Create(GameBehaviour& target);
  void Create(Button& target, const PointerView& view);
  // Lets the camera glide to the target and then follow it. The greater `delay` is, the slower the camera glides.
  void SetBindCamera(float delay);
  // Lets the hand glide to the target and tap, again and again. `tapped` is an object that grows at each tap, or null.
  void PlayAnimation(SceneObject* tapped);
  void CloseUI();
  void FinishIndicator();
  bool IsSeen() const { return m_spot.has_value(); }
  // Whether the player has scrolled the target out of sight after he has seen it.
  bool IsScrolledAway() const;

  // If true, the hand pauses a battle. While the hand is visible, it also blocks the Back key and all taps outside its
  // target.
  bool CoverMask = false;
  Ref<GameBehaviour> MyTarget;
  Ref<Button> MyUITarget;

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 2; }  // steps after everything that can move the target
  void Destroyed() override { Release(); }

  SceneObject* Target() const;
  bool HasTargetComeToRest();
  Rect SeenPartOfTarget() const;  // in scene coordinates
  void LiftOverCover(SceneObject& button);
  void FindSpot();
  Vec2 UsualSpot(const Rect& seen) const;
  void Follow();
  void PlaceSpotlight(const Rect& target);
  void TurnHand();
  void FlyIn();
  void Show(bool shown);
  void StopBlockingTaps();
  void Release();

  void PlayClick();
  void OnTweenPositionFinish();
  void OnClickCoverMask();

  Ref<Sprite> UISpriteBG;  // if CoverMask is set: is shown with the hand, and blocks all taps outside the target
  Ref<Sprite> UISpriteHand;
  Ref<SceneObject> HandRoot;   // contains the picture of the hand
  Ref<SceneObject> Fingertip;  // place of the tap effect
  Ref<Widget> Spotlight;       // darkens everything around the target
  // Draws the hand in front of the target button. Only the template UIHelpIndicatorMask has this panel.
  Ref<Panel> UIPanelThis;
  // TweenPositionStart lets the hand fly in from the middle of the screen. m_tp_dragging is the short movement that the
  // hand then repeats at the target.
  Ref<TweenPosition> TweenPositionStart, m_tp_dragging;
  Template<SceneObject> PrefabEffectClick;
  float Duration = 1;  // length of the hand's pauses, in seconds
  float EffectDelay = 0.5f;
  // If true, the hand taps after each movement; if false, before it.
  bool ClickAfterTweenPosition = false;

  bool m_has_target = false, m_is_released = false, m_has_flown_in = false;
  bool m_point_left = true;
  Vec2 m_offset;
  // The point at which the hand points, as a share (0 to 1) of the target's visible width and height. Empty while the
  // target cannot be tapped.
  std::optional<Vec2> m_spot;
  float m_until_search = 0;                  // seconds until FindSpot is called again
  Common::GameState m_game_state_when_seen;  // the screen, such as the sea map, on which the player last saw the target
  std::optional<Vec2> m_last_place;          // the target's last position, to find out whether it still moves
  bool m_has_arrived = false;                // the target has come to rest, or nearly (HasTargetComeToRest)
  Ref<TapListener> m_tap_listener;
  Ref<SceneObject> m_tapped;
  Vec3 m_org_scale_of_tapped;
  TimedCall m_cycle;
  std::vector<Lift> m_lifts;
  BattleHold m_hold;

  FIELDS(UIHelpIndicator, CoverMask, PrefabEffectClick, Duration, EffectDelay, ClickAfterTweenPosition)
  OPTIONAL_FIELDS(UIHelpIndicator, UISpriteBG, UISpriteHand, HandRoot, Fingertip, Spotlight, UIPanelThis,
                  TweenPositionStart, m_tp_dragging)
  OPERATIONS(UIHelpIndicator, OnClickCoverMask)
};
