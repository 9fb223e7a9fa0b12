#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// Lies over all that is behind its owners, and catches the touches there. Panels that ask for a mask share it: see
// Common::ShowMask. A touch closes the owners, unless the mask is transparent.
class UIBaseMask : public Component {
 public:
  static inline Event<bool /*shown*/> OnMaskOpened;

  bool IsTransparent = false;

  void AddOwner(SceneObject& owner);
  bool RemoveOwner(const SceneObject& owner);  // false when it is none
  bool ContainsOwner(const SceneObject& owner) const;
  // True, and the mask ends, when no owner is left.
  bool TryCloseEmptyMask();

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override { OnMaskOpened(false); }
  void Clicked() override;

  void StandBehindOwners();

  std::vector<Ref<SceneObject>> m_owner_list;
  Ref<SceneObject> MyOwner;  // for a mask that is part of a template
  FIELDS(UIBaseMask, IsTransparent)
  OPTIONAL_FIELDS(UIBaseMask, MyOwner)
};
