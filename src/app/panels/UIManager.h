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
// A panel that opens neither while a touch is handled, nor during the answer to a request of the player, has opened by
// itself: it ignores taps until the player has seen it. See WaitsUntilSeen.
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

// For a kind of panel that always opens by itself, even if the player has just asked for something else, its class has
//   static constexpr bool IsAskedFor = false;
// and true for one that never does.
template <class Kind>
concept KnowsWhetherAskedFor = requires {
  Kind::IsAskedFor;
};

SceneObject* Create(const ClassInfo& kind, const Opening& opening);
// For a panel that is created without UIManager, and that belongs to no other panel: it ignores early taps, too, unless
// the player has asked for it.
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
