#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UINums.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "scene/effects/EffectBase.h"
#include "ui/common/cards/AvatarCardOwner.h"
#include "ui/common/cards/UIAvatarItem.h"

// A card that is held tells who it is. Where its panel allows, a copy of it comes loose and follows the finger.

UIAvatarItem* UIManager::ShowCommonDragInfo(UIAvatarItem& item_press, AvatarInst& inst, SceneObject* parent,
                                            Vec2 screen_pos_press, Vec2 screen_pos_target) {
  if (!parent) return nullptr;
  UIAvatarItem* copy = Replace<UIAvatarItem>({.Template = "UIAvatarItemDrag", .Parent = parent});
  if (!copy) return nullptr;
  copy->Object().SetWorldPosition(Camera::FromPixels(screen_pos_press));
  copy->CreateDragCopy(item_press, inst, Camera::FromPixels(screen_pos_target));
  return copy;
}

void UIManager::CloseCommonDragInfo() { Close<UIAvatarItem>(); }

void UIAvatarItem::Pressed(bool pressed) {
  constexpr float RestBeforeDrag = 0.1f;
  if (!pressed) {
    m_drag_check.Cancel();
    m_hold.Release();
    const bool is_dragging = m_obj_drag_info && m_obj_drag_info->m_flight.FollowsFinger;
    if (is_dragging && !IsDying()) OnUIAvatarItemDragComplete(*this, *m_obj_drag_info);
    return;
  }
  if (PressPopup && MyData) m_hold.Press(*this, MyData->Name, MyData->Info);
  m_drag_check = After(RestBeforeDrag, [this, start = Touches::Position()] { CheckMouseDraging(start); });
}

// A finger that has moved means to scroll, and one at the rim of the portrait may have missed the card.
void UIAvatarItem::CheckMouseDraging(Vec2 first_press_pos) {
  constexpr float MiddleOfIcon = 0.3f;
  const auto* owner = dynamic_cast<AvatarCardOwner*>(m_owner_ui.Get());
  const bool is_another_copy_out = UIManager::Find<UIAvatarItem>() != nullptr;
  if (!owner || !MyInst || !UISpriteIcon || is_another_copy_out || !owner->CanDrag(*MyInst)) return;

  const Vec2 finger = Touches::Position();
  const Vec3 place = Camera::FromPixels(finger);
  const float off_middle = UISpriteIcon->Object().WorldPlacement().ToLocal({place.x, place.y}).Length();
  if ((finger - first_press_pos).Length() > 1 ||
      off_middle > MiddleOfIcon * static_cast<float>(UISpriteIcon->Width())) {
    return;
  }
  const Vec2 icon = Camera::ToPixels(UISpriteIcon->Object().WorldPosition());
  m_obj_drag_info = UIManager::ShowCommonDragInfo(*this, *MyInst, owner->DragRoot(), icon, finger);
  if (!m_obj_drag_info) return;
  m_hold.End();
  for (const ScrollView* list : ScrollView::Around(Object())) Touches::End(list->Object());
  OnUIAvatarItemDragStart(*this, *m_obj_drag_info);
  SetItemComponetStatus(false);
}

void UIAvatarItem::SetItemComponetStatus(bool is_active) {
  for (const Ref<Component>& part :
       std::initializer_list<Ref<Component>>{UISpriteIconBG, UINumsUp, UISpriteSelect, UILabelCost, UILabelGrade,
                                             m_effect_select, UISpriteCatalog, UISpriteCatalogBG}) {
    SetShown(part, is_active);
  }
  SetShown(StarRoot, is_active);
  for (const Ref<Sprite>& star : StarList) star->SetOn(is_active);
  if (UISpriteIcon) UISpriteIcon->SetOn(is_active);
}

// --- the copy ---

void UIAvatarItem::CreateDragCopy(UIAvatarItem& press_item, AvatarInst& inst, const Vec3& target_pos) {
  constexpr float SecondsToFinger = 0.15f;
  m_flight.Pressed = press_item;
  if (BoxCollider* collider = Get<BoxCollider>()) collider->SetOn(false);
  ResetDragCopyStatus(target_pos, SecondsToFinger, true);
  Create(nullptr, nullptr, &inst);
}

void UIAvatarItem::ResetDragCopyStatus(const Vec3& target_pos, float time, bool is_first) {
  constexpr float AtOnce = 0.001f;
  m_flight = {m_flight.Pressed, target_pos, std::max(time, AtOnce), 0, is_first};
}

// Slowly at first, and after its seconds exactly on the target.
void UIAvatarItem::MoveDragCopy(float seconds) {
  constexpr float Arrived = 0.1f;
  if (m_flight.FollowsFinger && Touches::Count() > 0) m_flight.Target = Camera::FromPixels(Touches::Position());
  const Vec3 place = Lerp(Object().WorldPosition(), m_flight.Target, std::min(m_flight.Progress, 1.0f));
  Object().SetWorldPosition(place);
  m_flight.Progress += seconds / m_flight.Seconds;
  if (m_flight.FollowsFinger || (place - m_flight.Target).Length() > Arrived) return;
  OnUIAvatarItemDragCopyMoveBackDone(m_flight.Pressed.Get());
  Object().Destroy();
}
