#pragma once

#include <string>

#include "data/rows/ObjectData.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class ProgressBarAddPoint;
class ProgressBarAddValue;
class UIButtonBase;

// The value that a UIPropertyItem shows. UpValue is what an upgrade would add.
struct PropertyData {
  std::string Title, Icon;
  int CurValue = 0, MaxValue = 0, UpValue = 0;
};

// Shows a value as a number and as a green bar. A yellow part of the bar shows what an upgrade would add.
class UIPropertyItem : public Component {
 public:
  // If is_upgrade is set, shows the maximum and what an upgrade would add, such as "100 +20". Otherwise shows the
  // present value and the maximum, such as "80/100".
  void Create(const PropertyData& pdata, bool is_upgrade);

 private:
  void ShowBar(const PropertyData& pdata);

  Ref<Label> UILabelTitle, UILabelValue, UILabelUpValue;
  Ref<Sprite> UISpriteIcon, UISpriteBg;
  Ref<ProgressBarAddValue> MyPregress;

  OPTIONAL_FIELDS(UIPropertyItem, UILabelTitle, UILabelValue, UILabelUpValue, UISpriteIcon, UISpriteBg, MyPregress)
};

// Shows an attribute of an avatar, and how much the player has raised it with points. The buttons for changing it do
// nothing yet.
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
