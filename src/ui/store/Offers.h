#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/scenes/Advertisements.h"
#include "platform/base/DateTime.h"

// Rewards that cost nothing: for a gift code, and for watching videos.

// The panel in which the player enters a gift code.
class UIGiftcardBoard : public UIGameBehavier {
 private:
  void Start() override;
  void OnClickBtn();

  int MinLength = 6;
  Ref<TextInput> UIInputText;
  FIELDS(UIGiftcardBoard, MinLength, UIInputText)
  OPERATIONS(UIGiftcardBoard, OnClickBtn)
};

// Offers diamonds, power or fragments for watching a video.
class UIADStore : public UIGameBehavier {
 private:
  void Start() override;
  void Step(float seconds) override;
  void ShowState();
  void ShowDiamondAd();
  void ShowPowerAd();
  void ShowShuiPianAd();

  Ref<Label> DiamionLable, PowerLable, ShuiPianLable, CountLable, ADVipDateLable;
  FIELDS(UIADStore, DiamionLable, PowerLable, ShuiPianLable, CountLable, ADVipDateLable)
  OPERATIONS(UIADStore, ShowDiamondAd, ShowPowerAd, ShowShuiPianAd)
};

// Base of the two buttons on the home screen that offer rewards for watching advertising videos.
class BtnADBase : public Component {
 protected:
  void Start() override;
  virtual Advertisements::Kind MyKind() const { return Advertisements::HomeButton; }

 private:
  void RequestVideoCountsOnNewDay();

  DateTime m_last_reply_time;  // when the server last sent how many videos are left
};

// Offers an advertising video, for which the player gets a reward. When he has watched all videos of the day, shows a
// text that thanks him for his support.
class BtnAD : public BtnADBase {
 private:
  void Step(float seconds) override;
  void ShowAd();

  Ref<SceneObject> icon, iconlbable;
  Ref<Label> timeLabel, countLabel;
  FIELDS(BtnAD, icon, iconlbable, timeLabel, countLabel)
  OPERATIONS(BtnAD, ShowAd)
};

// Opens the panel that offers diamonds, power and fragments for watching videos.
class BtnADPower : public BtnADBase {
 private:
  Advertisements::Kind MyKind() const override { return Advertisements::Power; }
  void ShowAd();
  OPERATIONS(BtnADPower, ShowAd)
};
