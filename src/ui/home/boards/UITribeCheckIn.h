#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/Lists.h"

class TribeInst;
class UIPriceItem;
class UITribeCheckIn;
struct CheckInData;

// A day in the calendar of daily rewards.
class UITribeCheckInItem : public Component {
 public:
  void Create(const CheckInData& day, const TribeInst& tribe, UITribeCheckIn& panel);
  void GetMark(bool marked);  // despite its name, shows or hides the mark that means "claimed"

  bool CanCheckin = false;  // whether the player could claim this reward when the calendar was filled
  Ref<Button> UIBtnIcon;

 private:
  void OnClick();

  Ref<Sprite> UISpriteBG, UISpriteCover;
  Ref<Label> UILabelDays, UILabelVIP;
  Ref<SceneObject> ObjMark;
  Ref<UIPriceItem> UIPriceItemReward;

  Ref<UITribeCheckIn> Superior;
  bool m_is_marked = false;

  FIELDS(UITribeCheckInItem, UIBtnIcon, UISpriteBG, UISpriteCover, UILabelDays, UILabelVIP, ObjMark, UIPriceItemReward)
};

// A calendar with the rewards of this month. The player can claim one reward a day, in their order.
class UITribeCheckIn : public UIGameBehavier {
 public:
  static inline Event<UITribeCheckIn&, bool /*opened*/> OnUITribeCheckInOpened;

  void CheckInToday();
  const RowList<UITribeCheckInItem>& CurItemList() const { return m_cur_item_list; }

 private:
  void Start() override;
  void Destroyed() override;
  void ShowDays();
  void ScrollTo(const SceneObject& day);
  void OnGetCheckInGiftData(int claims);

  Ref<Label> UILabelTitle, UILabelCount;
  Template<UITribeCheckInItem> PrefabItem;
  Ref<Grid> ItemRoot;

  RowList<UITribeCheckInItem> m_cur_item_list;

  FIELDS(UITribeCheckIn, UILabelTitle, UILabelCount, PrefabItem, ItemRoot)
};
