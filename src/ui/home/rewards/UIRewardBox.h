#pragma once

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class IslandInst;
class UIPriceItem;

// A box from which rewards rise, all at the same time. When they have arrived at the top, the rewards and the box are
// removed from the screen.
class UIRewardBox : public Component {
 public:
  static inline Event<> OnRewardBoxOpened;
  Event<> OnRewardBoxDestroy;

  void Create(SceneObject* parent, IslandInst& island);
  void Create(SceneObject* parent, int box_id);  // box_id: record ID of a box of the player's tribe
  void OnStart() { OnRewardBoxOpened(); }
  void ShowRewardEffects(const ProductStacks& rewards);
  void OnGetRewardFinish();

  int TribeInstID = 0, BoxInstID = 0;
  Ref<SceneObject> MyParent;
  RecordPtr<IslandInst> MyIslandInst;

 private:
  Ref<Sprite> UISpriteBox;
  Template<UIPriceItem> PrefabItem;
  float BoxDisapearTime = 1;  // seconds after which the picture of the box is hidden

  FIELDS(UIRewardBox, UISpriteBox, PrefabItem, BoxDisapearTime)
  OPERATIONS(UIRewardBox, OnStart, OnGetRewardFinish)
};
