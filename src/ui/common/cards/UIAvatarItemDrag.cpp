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

// Pressing and dragging the card of an avatar.

// Creates a copy of a card, which moves from the card to the finger and then follows the finger.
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
  if (pressed) {
    StartPress();
  } else {
    EndPress();
  }
}

// Opens the pop-up if the player holds the card. After a moment, checks whether he wants to drag it.
void UIAvatarItem::StartPress() {
  constexpr float PressBeforeDrag = 0.1f;  // seconds
  if (PressPopup && MyData) m_hold.Press(*this, MyData->Name, MyData->Info);
  m_drag_check = After(PressBeforeDrag, [this, start = Touches::Position()] { CheckMouseDraging(start); });
}

// If the player was dragging a copy of the card, tells the panel that he has dropped it.
void UIAvatarItem::EndPress() {
  m_drag_check.Cancel();
  m_hold.Release();
  const bool is_dragging = m_obj_drag_info && m_obj_drag_info->m_flight.FollowsFinger;
  if (is_dragging && !IsDying()) OnUIAvatarItemDragComplete(*this, *m_obj_drag_info);
}

bool UIAvatarItem::IsInMiddleOfIcon(Vec2 pixels) const {
  constexpr float MostDistance = 0.3f;  // from the centre, as a part of the icon's width
  const Vec3 place = Camera::FromPixels(pixels);
  const float distance = UISpriteIcon->Object().WorldPlacement().ToLocal({place.x, place.y}).Length();
  return distance <= MostDistance * static_cast<float>(UISpriteIcon->Width());
}

// Called a moment after the player has touched the card. Creates the copy that follows his finger, if he wants to drag.
void UIAvatarItem::CheckMouseDraging(Vec2 first_press_pos) {
  const auto* owner = dynamic_cast<AvatarCardOwner*>(m_owner_ui.Get());
  // Only one card can be dragged at a time. Find returns the copy of a dragged card, but no card in a panel.
  const bool is_another_copy_out = UIManager::Find<UIAvatarItem>() != nullptr;
  if (!owner || !MyInst || !UISpriteIcon || is_another_copy_out || !owner->CanDrag(*MyInst)) return;
  const Vec2 finger = Touches::Position();
  const bool has_moved = (finger - first_press_pos).Length() > 1;
  if (has_moved || !IsInMiddleOfIcon(finger)) return;  // the player may be scrolling, or aiming at the next card

  const Vec2 icon = Camera::ToPixels(UISpriteIcon->Object().WorldPosition());  // where the copy starts
  m_obj_drag_info = UIManager::ShowCommonDragInfo(*this, *MyInst, owner->DragRoot(), icon, finger);
  if (!m_obj_drag_info) return;
  m_hold.End();  // closes the pop-up that describes the avatar
  // The finger now drags the card's copy, and must not scroll the lists as well.
  for (const ScrollView* list : ScrollView::Around(Object())) Touches::End(list->Object());
  OnUIAvatarItemDragStart(*this, *m_obj_drag_info);
  SetItemComponetStatus(/*is_active=*/false);  // hides most parts of this card while its copy is dragged
}

// Shows or hides the portrait, the stars and some other parts. They are hidden while the player drags a copy of the
// card.
void UIAvatarItem::SetItemComponetStatus(bool is_active) {
  for (const Ref<Component>& part :
       std::initializer_list<Ref<Component>>{UISpriteIconBG, UINumsUp, UISpriteSelect, UILabelCost, UILabelGrade,
                                             m_effect_select, UISpriteCatalog, UISpriteCatalogBG}) {
    SetShown(part, is_active);
  }
  SetShown(StarRoot, is_active);
  // Stars that ShowStarRow has hidden stay hidden, because SetOn does not show their objects.
  for (const Ref<Sprite>& star : StarList) star->SetOn(is_active);
  if (UISpriteIcon) UISpriteIcon->SetOn(is_active);
}

// --- the copy ---

void UIAvatarItem::CreateDragCopy(UIAvatarItem& press_item, AvatarInst& inst, const Vec3& target_pos) {
  constexpr float SecondsToFinger = 0.15f;
  m_flight.Pressed = press_item;
  if (BoxCollider* collider = Get<BoxCollider>()) collider->SetOn(false);
  constexpr bool FollowsFinger = true;
  ResetDragCopyStatus(target_pos, SecondsToFinger, FollowsFinger);
  Create(nullptr, nullptr, &inst);
}

void UIAvatarItem::ResetDragCopyStatus(const Vec3& target_pos, float time, bool follows_finger) {
  // Step only moves cards whose flight takes more than 0 seconds.
  constexpr float ShortestTime = 0.001f;
  m_flight = {m_flight.Pressed, target_pos, std::max(time, ShortestTime), 0, follows_finger};
}

// Moves the dragged copy towards the finger or, after the drop, to its final place, where it disappears.
void UIAvatarItem::MoveDragCopy(float seconds) {
  constexpr float Arrived = 0.1f;  // distance in UI units
  if (m_flight.FollowsFinger && Touches::Count() > 0) m_flight.Target = Camera::FromPixels(Touches::Position());
  // Moves the copy by a part of the remaining way. This part grows from frame to frame.
  const Vec3 place = Lerp(Object().WorldPosition(), m_flight.Target, std::min(m_flight.Progress, 1.0f));
  Object().SetWorldPosition(place);
  m_flight.Progress += seconds / m_flight.Seconds;
  const bool has_arrived = (place - m_flight.Target).Length() <= Arrived;
  if (m_flight.FollowsFinger || !has_arrived) return;
  OnUIAvatarItemDragCopyMoveBackDone(m_flight.Pressed.Get());  // m_flight.Pressed is the card that was copied
  Object().Destroy();
}
