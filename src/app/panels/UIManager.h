#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/touch/Touches.h"

// Opens panels, and finds the open ones:
//
//   UIManager::Show<UIOption>();                      returns the open panel, or opens one
//   UIManager::Replace<UIGameServerList>(server);     opens a panel in place of the open one
//   UIManager::Add<UITribeTips>(tribe);               opens one more
//
// The arguments go to the function Create of a new panel. Its layout is the template "UI/<name of its class>", or a
// default layout if there is none. All three return null if the scene has no layer for panels.
//
// A panel counts as asked for by the player if it opens while the game handles a touch, a key, or the reply to a
// request that the player has caused. Other panels usually count as opened by themselves and ignore taps until the
// player has had the time to see them (see WaitsUntilSeen).
//
// Panels whose classes derive from UIGameBehavier are called framed panels here.
//
// Code in other folders can open a panel without including its header: it calls a function that is declared in
// app/openers/. These functions are defined beside the panels.
namespace UIManager {

// Says how to open a panel. The functions Show, Replace and Add accept it as an optional first argument, such as in
// Add<UITribeTips>({.Parent = parent}, tribe).
struct Opening {
  std::string_view Template = {};           // name of the template; if empty, the template named after the panel class
  SceneObject* Parent = nullptr;            // the object to which the panel is added; if null, the scene's UI layer
  bool IsAskedFor = Touches::IsByPlayer();  // true: the player has asked for the panel; false: it opens by itself
};

// Show and Replace keep only one panel open in each group of panel classes. Such a group is called a place. If a panel
// of the group is open already, Replace closes it and opens a new one. Show returns the open panel if it has the wanted
// class, and otherwise does the same as Replace. Add ignores places.
//
// Each place is identified by a class. Usually this is the panel's own class, so only panels of the same class replace
// each other. But if a class contains the following line, for example, its panels and those of UIBuildingInfo replace
// each other:
//   using Place = UIBuildingInfo;
template <class Kind>
struct PlaceOf {
  using Type = Kind;
};
template <class Kind>
requires requires { typename Kind::Place; }
struct PlaceOf<Kind> {
  using Type = typename Kind::Place;
};
// For each place (see PlaceOf), the panel that Show or Replace has opened last, or null if this panel has closed.
// `Kind` is the class that identifies the place.
template <class Kind>
inline Ref<Component> Open;

// A panel that opens by itself ignores taps until the player has had the time to see it. This does not apply to panels
// that he has asked for. Whether he has asked for a panel usually depends on what has opened it. But a class can decide
// this for all its panels, with a line such as:
//   static constexpr bool IsAskedFor = false;
template <class Kind>
concept KnowsWhetherAskedFor = requires {
  Kind::IsAskedFor;
};

SceneObject* Create(const ClassInfo& kind, const Opening& opening);
// Lets the panel ignore taps until the player has had the time to see it. Does nothing if `is_asked_for` is true: the
// player then expects the panel. Show, Replace and Add call this function for new panels that have no Opening::Parent.
// If you create a panel with a Parent or in another way, call this function yourself. Parts of an open panel do not
// need it.
void IgnoreEarlyTaps(SceneObject& panel, bool is_asked_for = Touches::IsByPlayer());

template <class Kind, class... Arguments>
Kind* Add(Opening opening, Arguments&&... arguments) {
  if constexpr (KnowsWhetherAskedFor<Kind>) opening.IsAskedFor = Kind::IsAskedFor;
  SceneObject* created = Create(ClassInfo::Of<Kind>(), opening);
  Kind* panel = created ? created->Get<Kind>() : nullptr;
  if constexpr (sizeof...(Arguments) > 0) {
    if (panel) panel->Create(std::forward<Arguments>(arguments)...);
  }
  return panel;
}
template <class Kind, class... Arguments>
Kind* Replace(Opening opening, Arguments&&... arguments) {
  Ref<Component>& open = Open<typename PlaceOf<Kind>::Type>;
  if (open) open->Object().Destroy();
  Kind* panel = Add<Kind>(opening, std::forward<Arguments>(arguments)...);
  open = panel;
  return panel;
}
template <class Kind, class... Arguments>
Kind* Show(Opening opening, Arguments&&... arguments) {
  // A panel that is closing still exists until the end of this frame. Until then, this function returns it, and opens
  // no new panel.
  Kind* open = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get());
  return open ? open : Replace<Kind>(opening, std::forward<Arguments>(arguments)...);
}
template <class Kind, class... Arguments>
Kind* Add(Arguments&&... arguments) {
  return Add<Kind>(Opening(), std::forward<Arguments>(arguments)...);
}
template <class Kind, class... Arguments>
Kind* Replace(Arguments&&... arguments) {
  return Replace<Kind>(Opening(), std::forward<Arguments>(arguments)...);
}
template <class Kind, class... Arguments>
Kind* Show(Arguments&&... arguments) {
  return Show<Kind>(Opening(), std::forward<Arguments>(arguments)...);
}

// All framed panels, the oldest first, including hidden ones. A framed panel is one whose class derives from
// UIGameBehavier.
const std::vector<Ref<UIGameBehavier>>& UIObjList();
void AddUI(UIGameBehavier& panel);
// Raises OnClearUIs, and closes all panels that derive from UIGameBehavier, except hidden ones.
void ClearUIs();
// Closes the panels derived from UIGameBehavier that existed already when the game loop was at frame number `frame`.
// Panels that were created later stay open, and so do hidden ones. Does not raise OnClearUIs.
void CloseUIsOf(long frame);
// True if a panel derived from UIGameBehavier is about to close and has a closing sound. Leaves out panels that close
// before they were ever shown, because they make no sound.
bool IsAnyClosingWithSound();
inline Event<> OnClearUIs;  // for other components that have to close together with all framed panels

// Returns a panel of the class `Kind` or of a derived class, or null if it finds none. The panel may be hidden. Show
// and Replace keep only one panel open in each group of panel classes (see PlaceOf). This function first looks at the
// open panel of the group to which `Kind` belongs, and then at all panels in UIObjList.
template <class Kind>
Kind* Find() {
  Component* in_place_of_kind = Open<typename PlaceOf<Kind>::Type>.Get();
  if (Kind* found = dynamic_cast<Kind*>(in_place_of_kind)) return found;
  for (const Ref<UIGameBehavier>& each : UIObjList()) {
    if (Kind* found = dynamic_cast<Kind*>(each.Get())) return found;
  }
  return nullptr;
}
template <class Kind>
void Close() {
  if (Kind* open = Find<Kind>()) open->Object().Destroy();
}

// Called when the player taps on the scene, outside of all panels. Calls OnDragControlClick of all panels that derive
// from UIGameBehavier, except those that he has not had the time to see. OnDragControlClick usually closes the panel.
// But a panel can have an owner, such as the building that it describes (see UIGameBehavier::Create). A tap on the
// owner does not close the panel.
void WorldClicked(SceneObject* clicked);

inline Event<> OnUIManagerInitialized;
inline void Initialize() { OnUIManagerInitialized(); }

}  // namespace UIManager
