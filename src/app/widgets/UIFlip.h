#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// Puts its object to the left or right of its parent, and turns what is on it the same way. Texts stay readable.
class UIFlip : public Component {
 public:
  void SetFlip(bool to_left);

 private:
  void Created() override;
  void Start() override { Turn(); }
  void Turn();
  void MirrorChildren();

  bool FaceToLeft = false;
  float m_org_x = 0, m_turned_x = 0;
  bool m_cur_to_left = false;  // the children are mirrored, once and for good
  std::vector<Ref<Label>> m_label_list;
  std::vector<Ref<Sprite>> m_sprite_list;
  std::vector<Ref<TweenPosition>> m_tw_position_list;
  std::vector<Ref<TweenScale>> m_tw_scale_list;
  FIELDS(UIFlip, FaceToLeft)
};
