#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/touch/Touches.h"

// Opens panels, and knows those that are open:
//
//   UIManager::Show<UIOption>();                      the open one, or else a new one
//   UIManager::Replace<UIBuildingInfo>(building);     a new one in place of the open one
//   UIManager::Add<UITribeTips>(tribe);               one more
//
// A new panel is told by its Create what it is about. It looks as the template "UI/<name of its class>" says, or by
// default. All three give null when there is no scene to put a panel on.
//
// What opens while no touch is being handled, nor the reply to what a finger has asked for, has come by itself: it
// hears nothing until the player's hand has rested. See WaitsUntilSeen.
//
// The headers of app/openers/ add openers, each defined beside its panel, so that folders which do not know the panel
// can open it. A panel that only its neighbours open needs none.
namespace UIManager {

// As the first argument, for a panel with several templates, or one that belongs below something else than the UI
// layer: Show<UIBuildingInfo>({.Template = "UIBuildingUpgrade"}, building).
struct Opening {
  std::string_view Template = {};
  SceneObject* Parent = nullptr;
  bool IsAskedFor = Touches::IsByPlayer();
};

// Kinds that take each other's place say so in their classes: using Place = UIBuildingInfo;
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
inline Ref<Component> Open;  // the panel in the place of that kind

// Kinds that never come by themselves, or always do, although a finger may just have asked for something else, say so
// in their classes: static constexpr bool IsAskedFor = false;
template <class Kind>
concept KnowsWhetherAskedFor = requires {
  Kind::IsAskedFor;
};

SceneObject* Create(const ClassInfo& kind, const Opening& opening);
// For a panel that is made without these, and does not hang on another: so that it, too, waits where nobody has asked
// for it.
void LetWait(SceneObject& panel, bool is_asked_for = Touches::IsByPlayer());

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
  Kind* open = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get());  // also one that closes in this frame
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

// The framed panels, the oldest first. Hidden ones, too.
const std::vector<Ref<UIGameBehavier>>& UIObjList();
void AddUI(UIGameBehavier& panel);
void ClearUIs();              // closes those that are not hidden
void CloseUIsOf(long frame);  // of them, those that were there by the end of that frame
bool IsAnyHeardToClose();     // at the end of this frame, with a sound
inline Event<> OnClearUIs;    // for what is no framed panel and goes with them all

// The panel of the kind, or of one derived from it, wherever it was opened. Null without one.
template <class Kind>
Kind* Find() {
  if (Kind* found = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get())) return found;
  for (const Ref<UIGameBehavier>& each : UIObjList()) {
    if (Kind* found = dynamic_cast<Kind*>(each.Get())) return found;
  }
  return nullptr;
}
template <class Kind>
void Close() {
  if (Kind* open = Find<Kind>()) open->Object().Destroy();
}

// A tap on the world closes the panels that are not about what was tapped.
void WorldClicked(SceneObject* clicked);

inline Event<> OnUIManagerInitialized;
inline void Initialize() { OnUIManagerInitialized(); }

}  // namespace UIManager
