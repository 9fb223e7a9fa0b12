#pragma once

#include <string>

#include "data/rows/ObjectData.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class ProgressBarAddPoint;
class ProgressBarAddValue;
class UIButtonBase;

struct PropertyData {
  std::string Title, Icon;
  int CurValue = 0, MaxValue = 0, UpValue = 0;
  bool ShowMax = false, IsTime = false;
};

// A value on a bar, in green, and in yellow what an upgrade would add.
class UIPropertyItem : public Component {
 public:
  void Create(const PropertyData& pdata, bool is_upgrade);

 private:
  void ShowBar(const PropertyData& pdata);

  Ref<Label> UILabelTitle, UILabelValue, UILabelUpValue;
  Ref<Sprite> UISpriteIcon, UISpriteBg;
  Ref<ProgressBarAddValue> MyPregress;

  OPTIONAL_FIELDS(UIPropertyItem, UILabelTitle, UILabelValue, UILabelUpValue, UISpriteIcon, UISpriteBg, MyPregress)
};

// An attribute of an avatar with the points spent on it. Its buttons show what could be done, and do nothing.
class UIPropertyPointBar : public Component {
 public:
  void Create(AvatarInst& avatar, AttribType atype);
  void UpdateStatus();

 private:
  void Created() override;

  int MaxValue = 100;
  Ref<Label> UILabelName, UILabelTips, UILabelAttribValue, UILabelNeedPoint, UILabelPoint;
  Ref<UIButtonBase> UIBtnPlus, UIBtnMinus;
  Ref<ProgressBarAddPoint> ProgressBar;

  RecordPtr<AvatarInst> MyAvatar;
  AttribType MyAttirbType;

  FIELDS(UIPropertyPointBar, MaxValue)
  OPTIONAL_FIELDS(UIPropertyPointBar, UILabelName, UILabelTips, UILabelAttribValue, UILabelNeedPoint, UILabelPoint,
                  UIBtnPlus, UIBtnMinus, ProgressBar)
};
