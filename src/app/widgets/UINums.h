#pragma once

#include "platform/ui/Ui.h"

// A badge on a button or a card, which shows that there is something new or something to do.
class UINums : public Component {
 public:
  void UpdateNums(int nums);
  void SetEnable(bool enable);  // shows or hides the badge until the next UpdateNums
  int CurNums() const { return m_cur_nums; }

 private:
  void Created() override { UpdateNums(0); }

  int m_cur_nums = 0;
  Ref<Sprite> UISpriteBG;
  Ref<Label> UILabelNUms;
  FIELDS(UINums, UISpriteBG, UILabelNUms)
};
