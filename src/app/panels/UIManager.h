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
// The headers in app/openers/ declare functions that open panels for other folders, so that these need not include the
// panels. The functions are defined beside the panels.
namespace UIManager {

// An optional first argument of Show, Replace and Add, such as Add<UITribeTips>({.Parent = parent}, tribe).
struct Opening {
  std::string_view Template = {};           // name of the template; if empty, the one named after the panel's class
  SceneObject* Parent = nullptr;            // the object to which the panel is added; if null, the scene's UI layer
  bool IsAskedFor = Touches::IsByPlayer();  // true: the player has asked for the panel; false: it opens by itself
};

// Replace closes the panel that is open in the same place as the new one. Usually, each class of panels has a place of
// its own. If panels of different classes should replace each other, their classes share a place: they contain a line
// such as "using Place = UIBuildingInfo;".
template <class Kind>
struct PlaceOf {
  using Type = Kind;
};
template <class Kind>
requires requires { typename Kind::Place; }
struct PlaceOf<Kind> {
  using Type = typename Kind::Place;
};
template <class Kind>
inline Ref<Component> Open;  // the panel that Show or Replace has opened in the place `Kind`; null if it has closed

// Whether a panel counts as asked for by the player usually depends on what has opened it. If a class contains a line
// such as the following, that line decides for all panels of the class. With true, they accept taps at once. With
// false, they ignore taps until the player has had the time to see them.
//   static constexpr bool IsAskedFor = false;
template <class Kind>
concept KnowsWhetherAskedFor = requires {
  Kind::IsAskedFor;
};

SceneObject* Create(const ClassInfo& kind, const Opening& opening);
// Lets the panel ignore taps until the player has had the time to see it. Does nothing if `is_asked_for` is true: the
// player then expects the panel. Show, Replace and Add call this function for each panel that they create in the UI
// layer, without Opening::Parent. If a panel is created in another way, the code that creates it has to call this
// function, unless the new panel is only a part of an open one.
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
  // Also finds a panel that is closing and will be destroyed at the end of this frame.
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
// Raises OnClearUIs, and closes all framed panels that are not hidden.
void ClearUIs();
// Closes the framed panels that existed already when the game loop was at frame number `frame`. Panels that were
// created later stay open, and so do hidden ones. Does not raise OnClearUIs.
void CloseUIsOf(long frame);
// True if a framed panel is about to close and has a closing sound.
bool IsAnyClosingWithSound();
inline Event<> OnClearUIs;  // for other components that have to close together with all framed panels

// Returns a panel of the class `Kind` or of a derived class, or null if there is none. The panel may be hidden. Looks
// first at the panel that Show or Replace has opened in the place of `Kind` (see PlaceOf), and then at all panels in
// UIObjList.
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

// The player has tapped on the world. Calls OnDragControlClick of each framed panel, which usually closes the panel,
// unless it belongs to the tapped object. Leaves out panels that the player has not had the time to see.
void WorldClicked(SceneObject* clicked);

inline Event<> OnUIManagerInitialized;
inline void Initialize() { OnUIManagerInitialized(); }

}  // namespace UIManager
