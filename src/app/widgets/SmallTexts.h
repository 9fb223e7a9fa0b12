#pragma once

#include <string>

#include "platform/ui/Ui.h"

// Components that only show one or two texts.

// A label that says which grade a building must reach to unlock something, such as a product.
class UILockItem : public Component {
 public:
  // Shows that the building has to reach this grade. If is_short is true, the text has fewer words.
  void Create(const std::string& building_name, int grade, bool is_short = false);
  void Create(const std::string& text) { SetText(UILabelGrade, text); }

 private:
  Ref<Label> UILabelGrade;
  FIELDS(UILockItem, UILabelGrade)
};

class UICommonPopInfo : public Component {
 public:
  void Create(const std::string& name, const std::string& info);

 private:
  Ref<Label> UILabelName, UILabelInfo;
  FIELDS(UICommonPopInfo, UILabelName, UILabelInfo)
};

class UISimplyItem : public Component {
 public:
  void Create(const std::string& name, int nums);

 private:
  Ref<Label> UILabelName, UILabelNums;
  FIELDS(UISimplyItem, UILabelName, UILabelNums)
};

class UISlotNums : public Component {
 public:
  void Create(int nums) { SetText(UILabelNums, nums); }

 private:
  Ref<Label> UILabelNums;
  FIELDS(UISlotNums, UILabelNums)
};
