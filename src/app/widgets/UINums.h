#pragma once

#include "platform/ui/Ui.h"

// A badge that counts what waits for the player. It is hidden while that is nothing.
class UINums : public Component {
 public:
  void UpdateNums(int nums);
  void SetEnable(bool enable);  // until the next count
  int CurNums() const { return m_cur_nums; }

 private:
  void Created() override { UpdateNums(0); }

  int m_cur_nums = 0;
  Ref<Sprite> UISpriteBG;
  Ref<Label> UILabelNUms;
  FIELDS(UINums, UISpriteBG, UILabelNUms)
};
