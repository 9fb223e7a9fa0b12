#pragma once

#include "app/panels/UIGameBehavier.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"

class EffectBase;
class Newcomers;
class UIPriceItem;

// Shows the rewards from eggs, one after the other, and then offers to break more eggs. If the player closes the panel
// instead, the panel with the bombs (UIBombBoard) opens again.
class UIGetReward : public UIGameBehavier {
 public:
  // Panels that open by themselves ignore the first taps. This one opens because the player has broken eggs.
  static constexpr bool IsAskedFor = true;
  static inline Event<UIGetReward&> OnGetRewardOpened;  // all rewards are shown, and the buttons have appeared
  // Raised when CloseUI closes the panel, usually because the player has tapped a button.
  Event<> OnGetRewardDestroy;
  // Raised whenever the panel disappears, for whatever reason. OnGetRewardDestroy, in contrast, is not raised if
  // another panel replaces this one, or if the scene ends.
  Event<> OnGetRewardFinish;

  // hammer_id is the product id of the bomb that broke the eggs. `breaks` is the number of broken eggs. If `group` is
  // true, it is the number of broken groups of ten eggs instead.
  void Create(const ProductStacks& products, int hammer_id, bool group, int breaks);
  void CloseUI() override;

  Ref<Button> UIBtnFinish;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void OpenBox();
  void ShowSureReward(int breaks);
  void ShowPriceOfNextBreak();
  Routine ShowItems();
  void PresentIfWarrior(ProductStack& reward, Newcomers& newcomers);
  void ShowItem(const ProductStack& reward, int index);
  Vec3 PlaceOf(int index) const;
  bool HasBombInStock() const;
  void OnClickAgain();
  void OnClickClose() { CloseUI(); }

  float ShowItemDelay = 0;     // seconds before the first reward appears
  float ItemDelayTime = 0.2f;  // pause after each reward, in seconds
  Vec3 ItemSize{100, 100, 0};
  Template<UIPriceItem> PrefabItem;
  Template<EffectBase> PrefabEffectStart;
  Ref<SceneObject> ItemRoot, EffectRoot;
  Ref<SceneObject> Cover;  // covers the screen until all rewards are shown, so that no tap closes the panel too early
  Ref<TweenScale> ItemBG;
  Ref<Widget> UITextureTopMany, UITextureTopFew;
  Ref<Button> UIBtnAgain;
  Ref<Button> UIBtnBox;               // if the template has this button, the rewards appear one second later
  Ref<UIPriceItem> UIPriceItemAgain;  // the price for breaking more eggs
  Ref<UIPriceItem> UIPriceItemSure;   // the guaranteed rewards of all broken eggs, without the random ones
  SoundClip AudioOnOpen;

  ProductStacks m_rewards;
  int m_hammer_id = 0;
  bool m_is_group = false;
  bool m_breaks_again = false;  // the player has tapped the button for breaking more eggs
  Ref<UIGameBehavier> m_recruit_screen;

  FIELDS(UIGetReward, ShowItemDelay, ItemDelayTime, ItemSize, PrefabItem, ItemRoot, AudioOnOpen)
  OPTIONAL_FIELDS(UIGetReward, PrefabEffectStart, EffectRoot, Cover, ItemBG, UITextureTopMany, UITextureTopFew,
                  UIBtnFinish, UIBtnAgain, UIBtnBox, UIPriceItemAgain, UIPriceItemSure)
  OPERATIONS(UIGetReward, OnClickAgain, OnClickClose)
};
