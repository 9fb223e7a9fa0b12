#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// A board of fog in squares that are filled and cleared a few at a time. It is the curtain that closes over a scene
// that is left and opens over the next one.
class UIFogBoard : public Component {
 public:
  // True when an animated fill begins, false when an animated clear has ended.
  static inline Event<UIFogBoard&, bool /*filled*/> OnFogFilled;

  // Lays the board over the screen: covered at once, or clear.
  void Create(bool fill_window);
  void SetVisible(bool visible) { Object().Show(visible); }

  // Both take about a second; see WhenFinished.
  void AnimatedFillWindow();
  void AnimatedClearWindow();
  // Calls the handler, once, when the animation has ended: a frame later at the earliest, also when there was nothing
  // to do. It takes the place of an earlier handler and ends with its owner.
  template <class Owner, class Handler>
  void WhenFinished(Owner& owner, Handler handler) {
    OnBGFinished.Clear();
    owner.ListenOnce(OnBGFinished, handler);
  }

  // A picture over the closed curtain, with a tip for the player.
  void ShowTips(bool show_tips);

 private:
  struct BlockPos {
    int x = 0, y = 0;
  };
  static constexpr int FogSize = 128;  // of a square, in units
  static constexpr int ClearMask = 15;

  void Created() override;
  void OnTipsTweenFinish() { SetShown(TipsRoot, m_tips_visible); }

  void InitialBlocks(Vec2 size);
  std::size_t IndexOf(BlockPos at) const { return static_cast<std::size_t>(at.y * m_block_x_count + at.x); }
  bool IsClear(BlockPos at) const;
  int MaskOf(BlockPos at) const;
  void SetClear(BlockPos at, bool clear);
  void UpdateBlock(BlockPos at);
  void Animate(bool clear, float delay);
  void AnimateStep(bool clear);
  void Finish(bool clear);

  int m_block_x_count = 0, m_block_y_count = 0;
  Vec2 m_map_size;
  std::vector<bool> m_clear_spot_list;        // by square
  std::vector<Ref<Sprite>> m_fog_list;        // what is drawn there, where anything is
  std::vector<BlockPos> m_animated_pos_list;  // still to be changed, the next one at the end
  TimedCall m_animation, m_fade;
  bool m_tips_visible = false;
  static inline bool IsFirst = true;  // tip of the run

  Event<UIFogBoard&> OnBGFinished;

  Ref<SceneObject> TipsRoot;
  Ref<Label> UILabelTips;
  Ref<TweenAlpha> TweenAlphaTips;
  Ref<FreePicture> UITextureBG;
  Ref<Widget> UiTextureBgOfBg;  // behind the picture, where that is too small
  Ref<TweenAlpha> TweenAlphaBG;
  Template<Sprite> PrefabFogBlock;

  FIELDS(UIFogBoard, TipsRoot, UILabelTips, TweenAlphaTips, UITextureBG, UiTextureBgOfBg, TweenAlphaBG, PrefabFogBlock)
  OPERATIONS(UIFogBoard, OnTipsTweenFinish)
};
