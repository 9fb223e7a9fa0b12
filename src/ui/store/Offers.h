#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/scenes/Advertisements.h"
#include "platform/base/DateTime.h"

// What is given beside the catalogue: for a code, and for watching a video.

class UIGiftcardBoard : public UIGameBehavier {
 private:
  void Start() override;
  void OnClickBtn();

  int MinLength = 6;
  Ref<TextInput> UIInputText;
  FIELDS(UIGiftcardBoard, MinLength, UIInputText)
  OPERATIONS(UIGiftcardBoard, OnClickBtn)
};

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

// Base of the display's two buttons for videos: asks for the counts at first, and again when a new day has come. It is
// not seen where there are none.
class BtnADBase : public Component {
 protected:
  void Start() override;
  virtual Advertisements::Kind MyKind() const { return Advertisements::HomeButton; }

 private:
  void AskOnANewDay();

  DateTime m_counted;  // when the counts last came
};

class BtnAD : public BtnADBase {
 private:
  void Step(float seconds) override;
  void ShowAd();

  Ref<SceneObject> icon, iconlbable;
  Ref<Label> timeLabel, countLabel;
  FIELDS(BtnAD, icon, iconlbable, timeLabel, countLabel)
  OPERATIONS(BtnAD, ShowAd)
};

class BtnADPower : public BtnADBase {
 private:
  Advertisements::Kind MyKind() const override { return Advertisements::Power; }
  void ShowAd();
  OPERATIONS(BtnADPower, ShowAd)
};
