#include "app/widgets/UIFlip.h"

COMPONENT(UIFlip)

namespace {

template <class Kind>
void Collect(const SceneObject& object, std::vector<Ref<Kind>>& list) {
  for (Kind* each : object.AllBelow<Kind>()) {
    if (each->Object().IsShown()) list.push_back(each);
  }
}

// Returns the anchor with left and right exchanged.
Anchor Mirrored(Anchor pivot) {
  switch (pivot) {
    case Anchor::Left:
      return Anchor::Right;
    case Anchor::Right:
      return Anchor::Left;
    case Anchor::TopLeft:
      return Anchor::TopRight;
    case Anchor::TopRight:
      return Anchor::TopLeft;
    case Anchor::BottomLeft:
      return Anchor::BottomRight;
    case Anchor::BottomRight:
      return Anchor::BottomLeft;
    default:
      return pivot;
  }
}

template <class Kind>
void MirrorTweens(const std::vector<Ref<Kind>>& tweens) {
  for (const Ref<Kind>& each : tweens) {
    if (!each) continue;
    each->From.x = -each->From.x;
    each->To.x = -each->To.x;
  }
}

}  // namespace

void UIFlip::Created() {
  Collect(Object(), m_label_list);
  Collect(Object(), m_sprite_list);
  Collect(Object(), m_tw_position_list);
  Collect(Object(), m_tw_scale_list);
  m_org_x = m_turned_x = Object().Position.x;
}

void UIFlip::SetFlip(bool to_left) {
  FaceToLeft = to_left;
  const bool was_moved_by_others = Object().Position.x != m_turned_x;
  if (was_moved_by_others) m_org_x = Object().Position.x;
  Turn();
}

void UIFlip::Turn() {
  Object().Position.x = m_turned_x = FaceToLeft ? -m_org_x : m_org_x;
  if (FaceToLeft && !m_are_children_mirrored) MirrorChildren();
}

// Mirrors the pictures and their animations. A label only moves to the mirrored place, as a mirrored text could not be
// read.
void UIFlip::MirrorChildren() {
  m_are_children_mirrored = true;
  for (const Ref<Label>& label : m_label_list) {
    if (!label) continue;
    float& left_edge = label->Object().Position.x;
    const float right_edge = left_edge + static_cast<float>(label->Width());
    left_edge = -right_edge;
  }
  for (const Ref<Sprite>& picture : m_sprite_list) {
    if (!picture) continue;
    // A negative scale also reverses the direction in which a picture grows when it gets wider. The mirrored pivot
    // undoes that.
    picture->SetPivot(Mirrored(picture->Pivot()));
    SceneObject& object = picture->Object();
    object.Scale = {-1, 1, 1};
    object.Position.x = -object.Position.x;
  }
  MirrorTweens(m_tw_position_list);
  MirrorTweens(m_tw_scale_list);
}
