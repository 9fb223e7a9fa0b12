#pragma once

#include <memory>
#include <optional>

#include "platform/scene/Component.h"

class Panel;

// Pauses a running battle while the guide shows something. Several can overlap: the battle goes on when the last one
// ends. A battle that the player has paused stays paused.
class BattleHold {
 public:
  void Begin();
  void End() { m_pause.reset(); }

 private:
  struct Pause;
  std::shared_ptr<Pause> m_pause;
};

// Brings an object to the front: it is drawn and touched at the given depth until End, but keeps its place in the scene
// tree.
class Lift {
 public:
  void Begin(SceneObject& object, int depth);
  void End();

 private:
  Ref<Panel> m_panel;
  std::optional<int> m_org_depth;  // empty if the object had no panel of its own
};

// Raises OnTap for each tap on its object, which may be a button. A listener on the button's own OnClick would keep the
// button from working: it calls the operation of its panel only if nobody listens.
class TapListener : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  Event<> OnTap;

 private:
  void Pressed(bool pressed) override;
  void Clicked() override { OnTap(); }
  void Disabled() override;

  double m_release_time = -1;  // -1 while the button is pressed, and before the first touch
};
