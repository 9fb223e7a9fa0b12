#pragma once

#include <array>
#include <vector>

#include "platform/ui/Ui.h"

// A board of fog in squares that are filled and cleared a few at a time. It is the curtain that closes over a scene
// that is left and opens over the next one, and the fog over the sea map. It has no edge: beyond its squares it goes on
// as it ends. From the moment in which it begins to close until it has opened nothing behind it can be touched.
class UIFogBoard : public Drawable {
 public:
  static constexpr int FogSize = 128;  // of a square, in units

  // True when an animated fill begins, false when an animated clear has ended.
  static inline Event<UIFogBoard&, bool /*filled*/> OnFogFilled;
  // Whether any lies over the scene as a curtain, and be it one that only begins to close.
  static bool HidesScene() { return static_cast<bool>(s_curtain); }

  // Lays the board over the screen: covered at once, or clear.
  void Create(bool fill_window);
  void SetVisible(bool visible) { Object().Show(visible); }

  // Lays it over a map of that size instead, covered. A clearing uncovers only what has been opened.
  void CreateOverMap(Vec2 map_size);
  void ClearFogByPosition(Vec2 place);  // opens the square there and the eight around it, at once
  void ClearOpened();                   // ends a filling, and undoes it at once
  const Rect& OpenedArea() const { return m_opened_area; }
  void SetWindow(const Rect& area);  // what is animated; the rest follows at the end
  bool IsClearAt(Vec2 place) const { return IsClear(GetBlockPosByPosition(place)); }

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
  struct Spot {
    bool IsClear = true;
    bool IsOpened = true;
  };
  static constexpr int ClearMask = 15;

  void Created() override;
  Rect Bounds() const override;
  int Depth() const override { return m_depth; }
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  void OnTipsTweenFinish() { SetShown(TipsRoot, m_tips_visible); }

  void InitialBlocks(Vec2 size, Spot spot);
  BlockPos GetBlockPosByPosition(Vec2 place) const;
  Vec2 CornerOf(BlockPos at) const;  // the lower left one
  BlockPos Inside(BlockPos at) const;
  std::size_t IndexOf(BlockPos at) const;  // of the nearest one on the board
  bool IsClear(BlockPos at) const { return m_spots.empty() || m_spots[IndexOf(at)].IsClear; }
  int MaskOf(BlockPos at) const;

  void HideScene(bool hide);
  void StopAnimation();
  void Animate(bool clear, float delay);
  void AnimateStep(bool clear);

  int m_depth = 0;
  int m_block_x_count = 0, m_block_y_count = 0;
  Vec2 m_map_size;
  std::vector<Spot> m_spots;
  Rect m_opened_area;
  BlockPos m_window_first, m_window_last;
  std::array<Picture, ClearMask> m_pictures;  // by mask
  std::vector<BlockPos> m_animated_pos_list;  // still to be changed, the next one at the end
  TimedCall m_animation, m_fade;
  bool m_tips_visible = false;
  static inline bool IsFirst = true;        // tip of the run
  static inline Ref<UIFogBoard> s_curtain;  // that has not opened

  Event<UIFogBoard&> OnBGFinished;

  Ref<SceneObject> Cover;  // takes the touches
  Ref<SceneObject> TipsRoot;
  Ref<Label> UILabelTips;
  Ref<TweenAlpha> TweenAlphaTips;
  Ref<FreePicture> UITextureBG;
  Ref<Widget> UiTextureBgOfBg;  // behind the picture, where that is too small
  Ref<TweenAlpha> TweenAlphaBG;

  FIELDS(UIFogBoard, m_depth)
  OPTIONAL_FIELDS(UIFogBoard, Cover, TipsRoot, UILabelTips, TweenAlphaTips, UITextureBG, UiTextureBgOfBg, TweenAlphaBG)
  OPERATIONS(UIFogBoard, OnTipsTweenFinish)
};
