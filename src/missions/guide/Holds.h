#pragma once

#include <memory>
#include <optional>

#include "platform/scene/Component.h"

class Panel;

// Pauses a running battle, for example while the player reads a dialog. If there are several holds, the battle
// continues when the last one ends.
class BattleHold {
 public:
  void Begin();
  void End() { m_pause.reset(); }

 private:
  struct Pause;
  std::shared_ptr<Pause> m_pause;
};

// Draws an object in front of others, and lets it receive touches there, until End is called. The object keeps its
// place in the scene tree.
class Lift {
 public:
  void Begin(SceneObject& object, int depth);
  void End();

 private:
  Ref<Panel> m_panel;
  std::optional<int> m_org_depth;  // the panel's depth before Begin; empty if the object had no panel
};

// Raises OnTap for each tap on its object. If the object is a button, the button works as usual.
class TapListener : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  Event<> OnTap;

 private:
  void Pressed(bool pressed) override;
  void Clicked() override { OnTap(); }
  void Disabled() override;

  double m_release_time = -1;  // time of the last release; -1 while the button is pressed, or if there was none
};
