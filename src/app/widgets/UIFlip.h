#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// Moves its object to the left or right side of the parent. The first move to the left also mirrors the pictures on the
// object. They stay mirrored from then on, even if the object moves back to the right.
class UIFlip : public Component {
 public:
  void SetFlip(bool to_left);

 private:
  void Created() override;
  void Start() override { Turn(); }
  void Turn();
  void MirrorChildren();

  bool FaceToLeft = false;
  float m_org_x = 0;  // x coordinate of the object while FaceToLeft is false; otherwise, the object is at -m_org_x
  // The x coordinate that Turn has given to the object last. SetFlip compares it with the object's present x
  // coordinate. If they differ, other code has moved the object, and SetFlip stores the present x coordinate in m_org_x
  // before it calls Turn.
  float m_turned_x = 0;
  bool m_are_children_mirrored = false;  // true after the first move to the left
  std::vector<Ref<Label>> m_label_list;
  std::vector<Ref<Sprite>> m_sprite_list;
  std::vector<Ref<TweenPosition>> m_tw_position_list;
  std::vector<Ref<TweenScale>> m_tw_scale_list;
  FIELDS(UIFlip, FaceToLeft)
};
