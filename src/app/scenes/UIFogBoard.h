#pragma once

#include <array>
#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// Fog in square blocks. It covers the locked parts of the sea map, or the whole screen while the game changes scenes:
// then it is called the curtain.
class UIFogBoard : public Drawable {
 public:
  static constexpr int FogSize = 128;  // width and height of a block of fog, in UI units

  // Raised with true when fog begins to cover the screen, and with false when an animation has removed the fog.
  static inline Event<UIFogBoard&, bool /*filled*/> OnFogFilled;
  static bool HidesScene() { return static_cast<bool>(s_curtain); }  // also true while the curtain closes or opens

  // Makes the board as large as the screen. With fill_window, fog covers all of it at first; otherwise there is no fog.
  void Create(bool fill_window);
  void SetVisible(bool visible) { Object().Show(visible); }

  // Covers a map of this size with fog. ClearFogByPosition uncovers parts of the map.
  void CreateOverMap(Vec2 map_size);
  // Unlocks the block at that place and the eight blocks around it, and removes their fog at once.
  void ClearFogByPosition(Vec2 place);
  // Uncovers the map at once, without an animation: removes the fog from all unlocked blocks.
  void ClearOpened();
  const Rect& OpenedArea() const { return m_opened_area; }  // the smallest rectangle around all unlocked blocks
  // Chooses the area in which animations add or remove the fog block by block. Outside of this area, the fog changes
  // all at once when the animation ends.
  void SetWindow(const Rect& area);
  bool IsClearAt(Vec2 place) const { return IsClear(GetBlockPosByPosition(place)); }

  // Start an animation that adds or removes the fog, a few blocks in each frame.
  void AnimatedFillWindow();
  void AnimatedClearWindow();
  // Calls the handler once, when the running animation ends. The handler replaces an earlier one.
  template <class Owner, class Handler>
  void WhenFinished(Owner& owner, Handler handler) {
    OnBGFinished.Clear();
    owner.ListenOnce(OnBGFinished, handler);
  }

  void ShowTips(bool show_tips);  // shows or hides a tip for the player, in front of the closed curtain

 private:
  struct BlockPos {
    int x = 0, y = 0;
  };
  struct Block {
    bool IsClear = true;  // no fog is here now
    // The fog here can be removed. False in parts of the sea map that the player has not unlocked yet.
    bool IsOpened = true;
  };
  enum class FogChange { Add, Remove };
  // PictureAround returns this number for a corner at which four clear blocks meet. No fog is drawn there.
  static constexpr int NoPicture = 15;

  void Created() override;
  Rect Bounds() const override;
  int Depth() const override { return m_depth; }
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  void OnTipsTweenFinish() { SetShown(TipsRoot, m_tips_visible); }

  void InitialBlocks(Vec2 size, Block block);
  BlockPos GetBlockPosByPosition(Vec2 place) const;
  Vec2 CornerOf(BlockPos at) const;  // the lower left corner of the block
  BlockPos ClampToBoard(BlockPos at) const;
  std::size_t IndexOf(BlockPos at) const;  // index in m_blocks; outside the board, that of the nearest block
  bool IsClear(BlockPos at) const { return m_blocks.empty() || m_blocks[IndexOf(at)].IsClear; }
  int PictureAround(BlockPos at) const;

  void SetTapsBlocked(bool blocked);
  void StopAnimation();
  void Animate(FogChange change, float delay);
  std::vector<BlockPos> BlocksToAnimate(FogChange change) const;
  void AnimateStep(FogChange change);
  void EndAnimation(FogChange change);
  static std::string ChooseTip();

  int m_depth = 0;
  int m_block_x_count = 0, m_block_y_count = 0;
  Vec2 m_map_size;
  std::vector<Block> m_blocks;
  Rect m_opened_area;  // see OpenedArea
  // The lower left and the upper right block of the area in which animations run.
  BlockPos m_first_animated, m_last_animated;
  std::array<Picture, NoPicture> m_pictures;  // the pictures of fog from which PictureAround chooses
  std::vector<BlockPos> m_blocks_to_change;   // blocks that the animation still has to change, the next one last
  TimedCall m_animation, m_fade;
  bool m_tips_visible = false;
  static inline bool s_is_first_tip = true;  // no tip was shown since the program started
  static inline Ref<UIFogBoard> s_curtain;   // the board that hides the scene; empty while the curtain is open

  Event<UIFogBoard&> OnBGFinished;

  Ref<SceneObject> Cover;  // catches taps, so that they do not reach the scene behind the fog
  Ref<SceneObject> TipsRoot;
  Ref<Label> UILabelTips;
  Ref<TweenAlpha> TweenAlphaTips;
  Ref<FreePicture> UITextureBG;
  Ref<Widget> UiTextureBgOfBg;  // a plain colour behind UITextureBG
  Ref<TweenAlpha> TweenAlphaBG;

  FIELDS(UIFogBoard, m_depth)
  OPTIONAL_FIELDS(UIFogBoard, Cover, TipsRoot, UILabelTips, TweenAlphaTips, UITextureBG, UiTextureBgOfBg, TweenAlphaBG)
  OPERATIONS(UIFogBoard, OnTipsTweenFinish)
};
