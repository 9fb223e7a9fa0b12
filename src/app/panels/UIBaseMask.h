#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// Covers everything behind the panels that own it. A tap asks them to close, unless the mask is transparent.
class UIBaseMask : public Component {
 public:
  static inline Event<bool /*shown*/> OnMaskOpened;

  bool IsTransparent = false;

  void AddOwner(SceneObject& owner);
  bool RemoveOwner(const SceneObject& owner);  // returns false if the mask has no such owner
  bool ContainsOwner(const SceneObject& owner) const;
  bool TryCloseEmptyMask();  // destroys the mask and returns true if no owner is left

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override { OnMaskOpened(false); }
  void Clicked() override;

  void MoveBehindOwners();

  std::vector<Ref<SceneObject>> m_owner_list;
  // A panel that owns the mask from the start. At present, no template sets it.
  Ref<SceneObject> MyOwner;
  FIELDS(UIBaseMask, IsTransparent)
  OPTIONAL_FIELDS(UIBaseMask, MyOwner)
};
