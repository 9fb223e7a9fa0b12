#include "app/panels/Opened.h"

#include <algorithm>
#include <vector>

#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Panel.h"

namespace {

struct OpenThing {
  Ref<Component> What;
  std::function<void()> Close;
  bool OccupiesPlayer = true;  // false for menus and notifications, which the player can ignore
};

std::vector<OpenThing> open_things;  // the oldest first

bool IsShown(const OpenThing& thing) { return thing.What && thing.What->IsActive(); }
// True if the player has not had the time to see the panel. His tap or the Back key was then probably meant for
// something else.
bool IsTooNewToClose(const OpenThing& thing) { return !Touches::IsMeantFor(thing.What->Object()); }

int DrawOrderOf(const SceneObject& object) {
  const Panel* panel = object.GetAbove<Panel>();
  return panel ? panel->DrawOrder() : 0;
}
int DrawOrderOf(const OpenThing& thing) { return DrawOrderOf(thing.What->Object()); }

bool IsPartOf(const SceneObject& panel, const SceneObject& object) {
  return &object == &panel || (object.Parent() && IsPartOf(panel, *object.Parent()));
}

void Add(OpenThing thing) {
  std::erase_if(open_things, [](const OpenThing& each) { return !each.What; });
  open_things.push_back(std::move(thing));
}

bool Close(const OpenThing* thing) {
  if (!thing) return false;
  const std::function<void()> close = thing->Close;  // a copy, because closing may change open_things
  close();
  return true;
}

}  // namespace

void Opened::Add(Component& opened, std::function<void()> close) { ::Add({opened, std::move(close)}); }
void Opened::AddMenu(Component& menu, std::function<void()> close) { ::Add({menu, std::move(close), false}); }
void Opened::AddNotification(Component& notification, std::function<void()> close) {
  ::Add({notification, std::move(close), false});
}

// Closes the topmost panel, menu or notification, but nothing that has only just opened. Returns whether anything was
// open, even if nothing was closed.
bool Opened::CloseTopmost() {
  const OpenThing* topmost = nullptr;
  bool has_new_menu_or_notification = false;
  for (const OpenThing& each : open_things) {
    if (!IsShown(each)) continue;
    const bool is_menu_or_notification = !each.OccupiesPlayer;
    if (is_menu_or_notification && IsTooNewToClose(each)) {  // is skipped, so that a panel behind it can close
      has_new_menu_or_notification = true;
      continue;
    }
    const bool is_above_the_others = !topmost || DrawOrderOf(each) >= DrawOrderOf(*topmost);
    if (is_above_the_others) topmost = &each;
  }
  if (!topmost) return has_new_menu_or_notification;
  if (!IsTooNewToClose(*topmost)) ::Close(topmost);
  return true;
}

bool Opened::IsCovered(const SceneObject& panel) {
  return std::ranges::any_of(open_things, [&panel, order = DrawOrderOf(panel)](const OpenThing& each) {
    return IsShown(each) && each.OccupiesPlayer && DrawOrderOf(each) > order && !IsPartOf(panel, each.What->Object());
  });
}

bool Opened::IsAnythingShown(const Component* besides) {
  return std::ranges::any_of(open_things, [besides](const OpenThing& each) {
    return IsShown(each) && each.OccupiesPlayer && each.What.Get() != besides;
  });
}

bool Opened::Close(SceneObject& opened) {
  const auto found = std::ranges::find_if(
      open_things, [&opened](const OpenThing& each) { return each.What && &each.What->Object() == &opened; });
  return ::Close(found == open_things.end() ? nullptr : &*found);
}
