#pragma once

#include "platform/ui/Ui.h"

// A red badge on a button or a card, with the number of things that the player can do there or has not seen yet. It is
// hidden while the number is 0.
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
