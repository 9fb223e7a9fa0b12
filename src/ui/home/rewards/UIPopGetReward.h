#pragma once

#include "app/panels/UIPopBase.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Lists.h"

class UIPriceItem;

// Shows for a moment what the player has just got, all that comes at once together.
class UIPopGetReward : public UIPopBase {
 public:
  using Place = UIPopBase;
  void Create(const ProductStacks& products);
  bool Add(const ProductStacks& products);  // false once it goes
  ProductStacks GiveWay();                  // at once; what is to come again, as it has hardly been seen

 private:
  void LeaveNextButtonFree();
  void FitBackground();

  Template<UIPriceItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<Sprite> UISpriteBG;  // hangs from its top, and grows with the items
  SoundClip AudioOnOpen;

  ProductStacks m_products;
  RowList<UIPriceItem> m_items;

  FIELDS(UIPopGetReward, PrefabItem, ItemRoot, AudioOnOpen)
  OPTIONAL_FIELDS(UIPopGetReward, UISpriteBG)
};
