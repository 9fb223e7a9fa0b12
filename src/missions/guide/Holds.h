#pragma once

#include <memory>
#include <optional>

#include "platform/scene/Component.h"

class Panel;

// Keeps a running fight paused. It goes on when the last hold has ended; a pause of the player's is left alone.
class BattleHold {
 public:
  void Begin();
  void End() { m_pause.reset(); }

 private:
  struct Pause;
  std::shared_ptr<Pause> m_pause;
};

// Has an object drawn and touched at that depth, without moving it in the tree.
class Lift {
 public:
  void Begin(SceneObject& object, int depth);
  void End();

 private:
  Ref<Panel> m_panel;
  std::optional<int> m_org_depth;  // of a panel that the object had already
};

// Tells of taps on its object. Listening to a button instead would take the place of the operation named after it.
class TapEar : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  Event<> OnTap;

 private:
  void Pressed(bool pressed) override;
  void Clicked() override { OnTap(); }
  void Disabled() override;

  double m_let_go_time = -1;
};
