#include "app/widgets/UIFlip.h"

COMPONENT(UIFlip)

namespace {

template <class Kind>
void Collect(const SceneObject& object, std::vector<Ref<Kind>>& list) {
  for (Kind* each : object.AllBelow<Kind>()) {
    if (each->Object().IsShown()) list.push_back(each);
  }
}

// Returns the corner or side that is at the same height on the other side.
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
  if (Object().Position.x != m_turned_x) m_org_x = Object().Position.x;  // another component has moved the object
  Turn();
}

void UIFlip::Turn() {
  Object().Position.x = m_turned_x = FaceToLeft ? -m_org_x : m_org_x;
  if (FaceToLeft && !m_cur_to_left) MirrorChildren();
}

// Mirrors the pictures and their animations. A label only moves to the other side, as a mirrored text could not be
// read.
void UIFlip::MirrorChildren() {
  m_cur_to_left = true;
  for (const Ref<Label>& each : m_label_list) {
    if (each) each->Object().Position.x = -static_cast<float>(each->Width()) - each->Object().Position.x;
  }
  for (const Ref<Sprite>& each : m_sprite_list) {
    if (!each) continue;
    SceneObject& object = each->Object();
    each->SetPivot(Mirrored(each->Pivot()));
    object.Scale = {-1, 1, 1};
    object.Position.x = -object.Position.x;
  }
  MirrorTweens(m_tw_position_list);
  MirrorTweens(m_tw_scale_list);
}
