#pragma once

#include "app/panels/UIPopBase.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"

class UIPriceItem;

// Shows for a moment what the player has just got. A new one takes the place of the last.
class UIPopGetReward : public UIPopBase {
 public:
  void Create(const ProductStacks& products);

 private:
  void FitBackground();

  Template<UIPriceItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<Sprite> UISpriteBG;  // hangs from its top, and grows with the items
  SoundClip AudioOnOpen;

  FIELDS(UIPopGetReward, PrefabItem, ItemRoot, AudioOnOpen)
  OPTIONAL_FIELDS(UIPopGetReward, UISpriteBG)
};
