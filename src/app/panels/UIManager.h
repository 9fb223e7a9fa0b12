#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "app/panels/UIGameBehavier.h"

// Opens panels, and knows those that are open. Nobody has to list a new kind of panel here:
//
//   UIManager::Show<UIOption>();                      the open one, or else a new one
//   UIManager::Replace<UIBuildingInfo>(building);     a new one in place of the open one
//   UIManager::Add<UITribeTips>(tribe);               one more
//
// A new panel is told by its Create what it is about. It looks as the template "UI/<name of its class>" says, or by
// default. All three give null when there is no scene to put a panel on.
class UIManager {
 public:
  // As the first argument, for a panel with several templates, or one that belongs below something else than the UI
  // layer: Show<UIBuildingInfo>({.Template = "UIBuildingUpgrade"}, building).
  struct Opening {
    std::string_view Template = {};
    SceneObject* Parent = nullptr;
  };

  // Kinds that take each other's place say so in their classes: using Place = UIBuildingInfo;
  template <class Kind, class... Arguments>
  static Kind* Show(Opening opening, Arguments&&... arguments) {
    Kind* open = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get());  // also one that closes in this frame
    return open ? open : Replace<Kind>(opening, std::forward<Arguments>(arguments)...);
  }
  template <class Kind, class... Arguments>
  static Kind* Replace(Opening opening, Arguments&&... arguments) {
    Ref<Component>& open = Open<typename PlaceOf<Kind>::Type>;
    if (open) open->Object().Destroy();
    Kind* panel = Add<Kind>(opening, std::forward<Arguments>(arguments)...);
    open = panel;
    return panel;
  }
  template <class Kind, class... Arguments>
  static Kind* Add(Opening opening, Arguments&&... arguments) {
    SceneObject* created = Create(ClassInfo::Of<Kind>(), opening);
    Kind* panel = created ? created->Get<Kind>() : nullptr;
    if constexpr (sizeof...(Arguments) > 0) {
      if (panel) panel->Create(std::forward<Arguments>(arguments)...);
    }
    return panel;
  }
  template <class Kind, class... Arguments>
  static Kind* Show(Arguments&&... arguments) {
    return Show<Kind>(Opening(), std::forward<Arguments>(arguments)...);
  }
  template <class Kind, class... Arguments>
  static Kind* Replace(Arguments&&... arguments) {
    return Replace<Kind>(Opening(), std::forward<Arguments>(arguments)...);
  }
  template <class Kind, class... Arguments>
  static Kind* Add(Arguments&&... arguments) {
    return Add<Kind>(Opening(), std::forward<Arguments>(arguments)...);
  }

  // The panel of the kind, or of one derived from it, wherever it was opened. Null without one.
  template <class Kind>
  static Kind* Find() {
    if (Kind* found = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get())) return found;
    for (const Ref<UIGameBehavier>& each : UIObjList()) {
      if (Kind* found = dynamic_cast<Kind*>(each.Get())) return found;
    }
    return nullptr;
  }
  template <class Kind>
  static void Close() {
    if (Kind* open = Find<Kind>()) open->Object().Destroy();
  }

  // The framed panels, the oldest first. Hidden ones, too.
  static const std::vector<Ref<UIGameBehavier>>& UIObjList() { return m_ui_obj_list; }
  static void AddUI(UIGameBehavier& panel);
  static void ClearUIs();            // closes those that are not hidden
  static inline Event<> OnClearUIs;  // for what is no framed panel and goes with them

 private:
  template <class Kind>
  struct PlaceOf {
    using Type = Kind;
  };
  template <class Kind>
  requires requires { typename Kind::Place; }
  struct PlaceOf<Kind> {
    using Type = typename Kind::Place;
  };
  template <class Place>
  static inline Ref<Component> Open;

  static SceneObject* Create(const ClassInfo& kind, const Opening& opening);

  static inline std::vector<Ref<UIGameBehavier>> m_ui_obj_list;
};
