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
// The player has asked for a panel if it opens while the game handles a touch, a key or the reply to a request of the
// player. Other panels have opened by themselves, and usually ignore taps until the player has seen them. See
// WaitsUntilSeen.
//
// The headers in app/openers/ declare functions that open panels for other folders, so that these need not include the
// panels. The functions are defined beside the panels.
namespace UIManager {

// An optional first argument of Show, Replace and Add, such as Add<UITribeTips>({.Parent = parent}, tribe).
struct Opening {
  std::string_view Template = {};           // "": the one with the name of the class
  SceneObject* Parent = nullptr;            // null: the UI layer of the scene
  bool IsAskedFor = Touches::IsByPlayer();  // true: the player has asked for the panel; false: it opens by itself
};

// Panels of different classes can share one place, so that each replaces the other. Their classes then contain a line
// such as: using Place = UIBuildingInfo;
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
inline Ref<Component> Open;  // the panel that Show or Replace has opened for the classes with the place `Kind`, or null

// A class can have this line to decide for all its panels. With false, they ignore taps until the player has seen them.
// With true, they accept taps at once:
//   static constexpr bool IsAskedFor = false;
template <class Kind>
concept KnowsWhetherAskedFor = requires {
  Kind::IsAskedFor;
};

SceneObject* Create(const ClassInfo& kind, const Opening& opening);
// Lets a panel that has opened by itself ignore taps until the player has seen it. UIManager does this for the panels
// that it creates without a given parent. Others need this call, unless they are part of another panel.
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

// All framed panels (UIGameBehavier), the oldest first, including hidden ones
const std::vector<Ref<UIGameBehavier>>& UIObjList();
void AddUI(UIGameBehavier& panel);
// Closes all framed panels that are not hidden.
void ClearUIs();
// Closes the framed panels that were created up to this frame of the game loop, except hidden ones. Does not raise
// OnClearUIs.
void CloseUIsOf(long frame);
// True if a framed panel is about to close and has a closing sound.
bool IsAnyClosingWithSound();
inline Event<> OnClearUIs;  // for other components that have to close together with all framed panels

// Finds an open panel of the class `Kind` or of a derived class. Looks at the panel that is open where a `Kind` would
// be (see PlaceOf), and at all framed panels. Returns null if there is none.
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

// Tells the framed panels that the player has tapped on the world, except those that he cannot have seen yet. Most of
// them then close, unless they belong to the tapped object.
void WorldClicked(SceneObject* clicked);

inline Event<> OnUIManagerInitialized;
inline void Initialize() { OnUIManagerInitialized(); }

}  // namespace UIManager
