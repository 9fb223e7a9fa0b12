#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// One square of fog, with soft edges towards neighbours that are clear.
class UIFogBlock : public Component {
 public:
  static constexpr int ClearMask = 15;

  int CurValue() const { return m_value; }
  void SetValue(int mask);

 private:
  int m_value = -1;
  Ref<Sprite> UISpriteFog;
  FIELDS(UIFogBlock, UISpriteFog)
};

// A board of fog in squares, filled and cleared one by one. It is the curtain that closes over a scene that is left and
// opens over the next one, and it hides what is not yet discovered of the sea map.
class UIFogBoard : public Component {
 public:
  struct BlockPos {
    int x = 0, y = 0;
  };

  // True when an animated fill begins, false when an animated clear has ended.
  static inline Event<UIFogBoard&, bool /*filled*/> OnFogFilled;

  // Lays the board over the screen: covered at once, or clear.
  void Create(bool fill_window);
  void SetVisible(bool visible);

  // Both go on for a while; see WhenFinished.
  void AnimatedFillWindow();
  void AnimatedClearWindow();
  // Calls the handler once, when the animation has covered or uncovered its window; not within the call that starts
  // it. Only the last handler asked for is called.
  template <class Owner, class Handler>
  void WhenFinished(Owner& owner, Handler handler) {
    OnBGFinished.Clear();
    owner.ListenOnce(OnBGFinished, handler);
  }

  // The picture and a tip in front of the closed curtain.
  void ShowTips(bool show_tips);

 private:
  Event<UIFogBoard&> OnBGFinished;

  Ref<SceneObject> TipsRoot;
  Ref<Label> UILabelTips;
  Ref<TweenAlpha> TweenAlphaTips;
  Ref<FreePicture> UITextureBG;
  Ref<Widget> UiTextureBgOfBg;
  Ref<TweenAlpha> TweenAlphaBG;
  Template<UIFogBlock> PrefabFogBlock;
  FIELDS(UIFogBoard, TipsRoot, UILabelTips, TweenAlphaTips, UITextureBG, UiTextureBgOfBg, TweenAlphaBG, PrefabFogBlock)
};
