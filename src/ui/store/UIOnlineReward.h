#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/store/UIVipInfo.h"

struct OnlineRewardData;

class UIOnlineRewardItem : public Component {
 public:
  void Create(const OnlineRewardData& row, const OnlineRewardData& next);

 private:
  void OnClick();

  Ref<Sprite> UISpriteBG, UISpriteHighlight;
  Ref<Label> UILabelVIP, UILabelTime;
  Ref<UIPriceItem> RewardItem;
  FIELDS(UIOnlineRewardItem, UISpriteBG, UISpriteHighlight, UILabelVIP, UILabelTime, RewardItem)
  OPERATIONS(UIOnlineRewardItem, OnClick)
};

// The steps of the reward for staying online, and the time to the next. No server can be asked for it.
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

// Counts down to the next step. It stays hidden.
class UIBtnOnlineReward : public UIPromotionBtn {
 private:
  void Subscribe() override { Object().Show(false); }
  int Count() override;

  Countdown m_countdown;
  Ref<Label> UILabelTime;
  FIELDS(UIBtnOnlineReward, UILabelTime)
};
