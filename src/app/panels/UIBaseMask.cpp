#include "app/panels/UIBaseMask.h"

#include <algorithm>
#include <functional>

#include "app/panels/Opened.h"
#include "platform/ui/touch/Touches.h"

COMPONENT(UIBaseMask)

void UIBaseMask::Created() {
  Object().GetOrAdd<Panel>();
  Object().GetOrAdd<BoxCollider>();
  OnMaskOpened(true);
}

void UIBaseMask::Start() {
  if (MyOwner) AddOwner(*MyOwner);
}

void UIBaseMask::AddOwner(SceneObject& owner) {
  m_owner_list.push_back(owner);
  MoveBehindOwners();
}

bool UIBaseMask::RemoveOwner(const SceneObject& owner) {
  const auto found = std::ranges::find(m_owner_list, &owner, &Ref<SceneObject>::Get);
  if (found == m_owner_list.end()) return false;
  m_owner_list.erase(found);
  MoveBehindOwners();
  return true;
}

bool UIBaseMask::ContainsOwner(const SceneObject& owner) const {
  return std::ranges::find(m_owner_list, &owner, &Ref<SceneObject>::Get) != m_owner_list.end();
}

bool UIBaseMask::TryCloseEmptyMask() {
  std::erase_if(m_owner_list, [](const Ref<SceneObject>& each) { return !each; });
  if (!m_owner_list.empty()) return false;
  Object().Destroy();
  return true;
}

// Moves the mask directly behind the rearmost of the panels that own it (see AddOwner), so that it covers none of them.
void UIBaseMask::MoveBehindOwners() {
  const Panel* rearmost = nullptr;
  for (const Ref<SceneObject>& each : m_owner_list) {
    const Panel* panel = each ? each->Get<Panel>() : nullptr;
    if (panel && (!rearmost || panel->Depth() < rearmost->Depth())) rearmost = panel;
  }
  if (rearmost) Get<Panel>()->PlaceBelow(*rearmost);
}

// A tap on the mask asks its owners to close, unless the mask is transparent. A mask without owners always closes.
void UIBaseMask::Clicked() {
  const bool had_no_owners = TryCloseEmptyMask();
  if (had_no_owners || IsTransparent) return;
  // Closes the panels that own the mask, the topmost first. The loop uses a copy of m_owner_list, because closing a
  // panel can remove it from m_owner_list.
  std::vector<Ref<SceneObject>> owners = m_owner_list;
  std::ranges::stable_sort(owners, std::greater(), [](const Ref<SceneObject>& each) {
    const Panel* panel = each ? each->Get<Panel>() : nullptr;
    return panel ? panel->DrawOrder() : 0;
  });
  for (const Ref<SceneObject>& each : owners) {
    if (!each || !each->IsShownSelf()) continue;
    // If the player has not had the time to see a panel, it stays open, and so do the panels below it.
    const bool is_too_new = !Touches::IsMeantFor(*each);
    if (is_too_new) return;
    if (!Opened::Close(*each)) each->Destroy();
  }
}
