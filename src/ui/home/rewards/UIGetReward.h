#pragma once

#include "app/panels/UIGameBehavier.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"

class EffectBase;
class UIPriceItem;

// Shows what was in an egg, item by item, and offers to break another. Without that it leads back to the egg board.
class UIGetReward : public UIGameBehavier {
 public:
  static constexpr bool IsAskedFor = true;              // although the egg takes its time
  static inline Event<UIGetReward&> OnGetRewardOpened;  // its buttons have appeared
  Event<> OnGetRewardDestroy;                           // it has been closed
  Event<> OnGetRewardFinish;                            // it is gone

  // Without a hammer for rewards that came from no egg.
  void Create(const ProductStacks& products, int hammer_id, bool group, int breaks);
  void CloseUI() override;

  Ref<Button> UIBtnFinish;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void OpenBox();
  Routine ShowItems();
  void ShowItem(const ProductStack& reward, int place);
  bool HoldsHammer() const;
  void OnClickAgain();
  void OnClickClose() { CloseUI(); }

  float ShowItemDelay = 0;     // before the first item
  float ItemDelayTime = 0.2f;  // after each
  Vec3 ItemSize{100, 100, 0};
  Template<UIPriceItem> PrefabItem;
  Template<EffectBase> PrefabEffectStart;
  Ref<SceneObject> ItemRoot, EffectRoot;
  Ref<SceneObject> Cover;  // until all is shown, so that no tap beside it closes it
  Ref<TweenScale> ItemBG;
  Ref<Widget> UITextureTopMany, UITextureTopFew;
  Ref<Button> UIBtnAgain;
  Ref<Button> UIBtnBox;                                // stands for a second before it opens
  Ref<UIPriceItem> UIPriceItemAgain, UIPriceItemSure;  // the second: what the eggs have brought besides
  SoundClip AudioOnOpen;

  ProductStacks m_rewards;
  int m_hammer_id = 0;
  bool m_is_group = false;
  bool m_breaks_again = false;
  Ref<UIGameBehavier> m_recruit_screen;

  FIELDS(UIGetReward, ShowItemDelay, ItemDelayTime, ItemSize, PrefabItem, ItemRoot, AudioOnOpen)
  OPTIONAL_FIELDS(UIGetReward, PrefabEffectStart, EffectRoot, Cover, ItemBG, UITextureTopMany, UITextureTopFew,
                  UIBtnFinish, UIBtnAgain, UIBtnBox, UIPriceItemAgain, UIPriceItemSure)
  OPERATIONS(UIGetReward, OnClickAgain, OnClickClose)
};
