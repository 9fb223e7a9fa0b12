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
// The arguments go to the function Create of a new panel. To open a panel of another folder without including its
// header, use the functions in app/openers/.
namespace UIManager {

// Says how to open a panel. The functions Show, Replace and Add accept it as an optional first argument, such as in
// Add<UITribeTips>({.Parent = parent}, tribe).
struct Opening {
  std::string_view Template = {};           // name of the template; if empty, the template named after the panel class
  SceneObject* Parent = nullptr;            // the object to which the panel is added; if null, the scene's UI layer
  bool IsAskedFor = Touches::IsByPlayer();  // true: the player has asked for the panel; false: it opens by itself
};

// Replace closes the panel that is open in the same place. Each class of panels has its own place. To share that of
// UIBuildingInfo, a class contains:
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
// The panel that Show or Replace has opened in the place `Kind`, or null. PlaceOf finds the place of a class.
template <class Kind>
inline Ref<Component> Open;

// A class can declare that its panels open by themselves, and not because the player has asked for them:
//   static constexpr bool IsAskedFor = false;
template <class Kind>
concept KnowsWhetherAskedFor = requires {
  Kind::IsAskedFor;
};

SceneObject* Create(const ClassInfo& kind, const Opening& opening);
// If the player has not asked for the panel, makes it ignore taps until he has had the time to see it. Add() calls this
// function for panels without an Opening::Parent.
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

// All UIGameBehavier panels, the oldest first, including hidden ones
const std::vector<Ref<UIGameBehavier>>& UIObjList();
void AddUI(UIGameBehavier& panel);
// Raises OnClearUIs, and closes the panels in UIObjList, except hidden ones.
void ClearUIs();
// Closes the panels in UIObjList that were created in `frame` or earlier, except hidden ones.
void CloseUIsOf(long frame);
bool IsAnyClosingWithSound();
inline Event<> OnClearUIs;  // for other components that have to close together with the panels in UIObjList

// Returns a panel of the class `Kind` or of a derived class, or null if it finds none. The panel may be hidden.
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

// Called when the player taps on the scene, outside of all panels. This usually closes them.
void WorldClicked(SceneObject* clicked);

inline Event<> OnUIManagerInitialized;
inline void Initialize() { OnUIManagerInitialized(); }

}  // namespace UIManager
