#pragma once

#include <string>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class UIPriceItem;

// An icon with a number, on the colour of its side.
class UIWarriorIconAndNumber : public Component {
 public:
  void Create(int num, const std::string& icon, bool is_my);  // below 0 without the number

 private:
  Ref<Label> LabelNumber;
  Ref<Sprite> SpriteIcon, SpriteBG;
  OPTIONAL_FIELDS(UIWarriorIconAndNumber, LabelNumber, SpriteIcon, SpriteBG)
};

// One ingredient of an avatar's product row, and how much of it he has had.
class UIWarriorFeedItem : public Component {
 public:
  void Create(AvatarInst& avatar_inst, int idx);
  void UpdateStatus();
  void OnClickPlus();

 private:
  Ref<UIPriceItem> UIPriceItemProduct;
  Ref<ProgressBar> UISliderNeeds;
  Ref<Button> UIBtnPlus;
  std::vector<Ref<Sprite>> UISpriteAttribList;

  RecordPtr<AvatarInst> MyInst;
  int MyIndex = 0;

  FIELDS(UIWarriorFeedItem, UIPriceItemProduct, UISliderNeeds, UIBtnPlus)
  OPTIONAL_FIELDS(UIWarriorFeedItem, UISpriteAttribList)
  OPERATIONS(UIWarriorFeedItem, OnClickPlus)
};
