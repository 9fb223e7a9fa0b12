#pragma once

#include "app/panels/UIPopBase.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Lists.h"

class UIPriceItem;

// A message with the goods that the player has just got. Goods that follow while it is shown are added to it.
class UIPopGetReward : public UIPopBase {
 public:
  using Place = UIPopBase;
  void Create(const ProductStacks& products);
  bool Add(const ProductStacks& products);  // returns false if the message is disappearing already
  // Closes the message at once. If the player had too little time to read it, returns its goods, to be shown again.
  ProductStacks GiveWay();

 private:
  void MoveAsideFromFinger();
  void FitBackground();

  Template<UIPriceItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<Sprite> UISpriteBG;  // becomes larger if there are many goods
  SoundClip AudioOnOpen;

  ProductStacks m_products;
  RowList<UIPriceItem> m_items;

  FIELDS(UIPopGetReward, PrefabItem, ItemRoot, AudioOnOpen)
  OPTIONAL_FIELDS(UIPopGetReward, UISpriteBG)
};
