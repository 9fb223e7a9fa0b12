#pragma once

#include <string>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class UIPriceItem;

// An icon with a number. Its background is green for the player's side and red for the enemy's.
class UIWarriorIconAndNumber : public Component {
 public:
  void Create(int num, const std::string& icon, bool is_my);  // a negative number is not shown

 private:
  Ref<Label> LabelNumber;
  Ref<Sprite> SpriteIcon, SpriteBG;
  OPTIONAL_FIELDS(UIWarriorIconAndNumber, LabelNumber, SpriteIcon, SpriteBG)
};

// Unused. Shows one of the products that it costs to recruit an avatar.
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
