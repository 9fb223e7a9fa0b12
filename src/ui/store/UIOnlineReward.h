#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/store/UIVipInfo.h"

struct OnlineRewardData;

// One reward in the list of UIOnlineReward.
class UIOnlineRewardItem : public Component {
 public:
  // Shows the reward `row`. It is highlighted if the player gets it next, and dark if he already has it.
  void Create(const OnlineRewardData& row, const OnlineRewardData& next);

 private:
  void OnClick();

  Ref<Sprite> UISpriteBG, UISpriteHighlight;
  Ref<Label> UILabelVIP, UILabelTime;
  Ref<UIPriceItem> RewardItem;
  FIELDS(UIOnlineRewardItem, UISpriteBG, UISpriteHighlight, UILabelVIP, UILabelTime, RewardItem)
  OPERATIONS(UIOnlineRewardItem, OnClick)
};

// Lists the rewards for staying online, and the time until the next one.
class UIOnlineReward : public UIGameBehavier {
 private:
  void Start() override;
  void UpdateStatus();
  void OnClickOnlineReward() { CloseUI(); }

  RowList<UIOnlineRewardItem> m_items;
  Countdown m_countdown;

  Ref<Label> TimeLabel, TipLabel;
  Ref<UIBtnVIP> UIBtnVIPIcon;
  Ref<SceneObject> BtnGet;
  Ref<Grid> Root;
  Ref<Centering> UICenterRoot;
  Template<UIOnlineRewardItem> PrefabItem;
  FIELDS(UIOnlineReward, TimeLabel, TipLabel, BtnGet, Root, PrefabItem)
  OPTIONAL_FIELDS(UIOnlineReward, UIBtnVIPIcon, UICenterRoot)
  OPERATIONS(UIOnlineReward, OnClickOnlineReward)
};

// A button that shows the time until the next reward for staying online.
class UIBtnOnlineReward : public UIPromotionBtn {
 private:
  void Subscribe() override { Object().Show(false); }  // the game does not use this button at present
  int Count() override;

  Countdown m_countdown;
  Ref<Label> UILabelTime;
  FIELDS(UIBtnOnlineReward, UILabelTime)
};
