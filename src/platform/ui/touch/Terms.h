#pragma once

#include <string>

#include "platform/scene/Component.h"

// For a button that does or costs something else after each tap: knows where the player reads that. What has changed
// there has to be seen for a moment before the button can be tapped again.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  std::string Read() const;

 private:
  Ref<SceneObject> At;

  FIELDS(Terms, At)
};
