#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class UIAvatarItem;
class UIPriceItem;

// The panel for refining and dismissing warriors. Refining raises random attributes of a warrior a little. Dismissing
// him gives back the goods that it cost to recruit him.
class UIWarriorRecycle : public UIGameBehavier {
 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;

  void UpdateStatus();
  void FillCard(UIAvatarItem& card, AvatarInst& warrior);
  int PlaceOf(const AvatarInst& warrior);
  void ShowRefund();
  void UpdateAvatarItem(AvatarInst* avatar_inst);
  void UpdateCounters();
  void OnSellProductData(int product_id, int count, bool ret);
  void OnClickRecycle();
  void OnClickFeed();
  void OnClickFeed10();
  void Refine(int id, int times);

  Template<UIAvatarItem> PrefabWarriorItem;
  Ref<SceneObject> AvatarRoot, xilianjuan;  // xilianjuan is the icon of the tickets for refining
  Ref<UIAvatarItem> MyAvatarItem;
  Ref<UIPriceItem> UIPriceItemReward, UIPriceItemReward2;
  Ref<Button> UIBtnRecycle, UIBtnFeed, UIBtnFeed10;
  Ref<Label> UILabelFeedCount, UILabelAdFeedCount;

  RecordPtr<AvatarInst> m_avatar_inst;  // the selected warrior
  RowList<UIAvatarItem> m_avatarinst_item_list;
  // The ProtoIDs of the listed warriors. If one is dismissed, the others keep their places, so that quick taps hit the
  // right one.
  std::vector<int> m_places;

  OPTIONAL_FIELDS(UIWarriorRecycle, PrefabWarriorItem, AvatarRoot, xilianjuan, MyAvatarItem, UIPriceItemReward,
                  UIPriceItemReward2, UIBtnRecycle, UIBtnFeed, UIBtnFeed10, UILabelFeedCount, UILabelAdFeedCount)
  OPERATIONS(UIWarriorRecycle, OnClickRecycle, OnClickFeed, OnClickFeed10)
};
