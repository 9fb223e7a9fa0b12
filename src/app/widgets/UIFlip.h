#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// Moves its object to the opposite side of the parent, and back. The object's pictures are mirrored at the first move,
// and stay mirrored.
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
  // The object's x coordinate after the last Turn. SetFlip uses it to notice whether other code has moved the object.
  float m_turned_x = 0;
  bool m_are_children_mirrored = false;  // true after the first Turn with FaceToLeft
  std::vector<Ref<Label>> m_label_list;
  std::vector<Ref<Sprite>> m_sprite_list;
  std::vector<Ref<TweenPosition>> m_tw_position_list;
  std::vector<Ref<TweenScale>> m_tw_scale_list;
  FIELDS(UIFlip, FaceToLeft)
};
