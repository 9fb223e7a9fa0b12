#pragma once

#include "model/tasks/TaskInst.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/routes/UIFalseBoat.h"

class ThroneInst;
class UIBoatTransport;

// The icon of a port. Shows how far the port's boat has come or, once the port is won, the port's event.
class UIPortIcon : public UITaskIconBase {
 public:
  void UpdateStatus() override;
  UIBoatTransport* MyBoatTransport() const { return m_boat_transport.Get(); }

 protected:
  void Created() override;

 private:
  void Start() override;
  void Destroyed() override;

  void AskForNextEvent();
  void UpdateBoatProcess();
  const TaskInst* IslandToReach() const;
  bool NeedsPlayer() const;
  void ShowEventIcon(TaskState state);
  void ShowEvent(TaskState state);
  void ShowShip(TaskState state_at_sea);
  void CreateMyShip(UIFalseBoat::Voyage voyage);
  void ShowTransport();
  void ShowExploration();
  void RequestNextEvent();
  void OnClickFinishWithoutDiamond() { RequestNextEvent(); }
  void WarnIfGoldIsLate() const;

  Ref<Sprite> UISpriteIconEvent;
  Ref<Label> UILabelProcess;
  Ref<ProgressBar> UISliderProcess;

  TaskState m_last_task_state;
  Ref<UIFalseBoat> m_ship;
  TimedCall m_return_of_ship;
  Ref<UIBoatTransport> m_boat_transport;

  OPTIONAL_FIELDS(UIPortIcon, UISpriteIconEvent, UILabelProcess, UISliderProcess)
  OPERATIONS(UIPortIcon, OnClickFinishWithoutDiamond)
};

// The icon of an island to which a boat can sail. Also shows who holds the island's throne, if there is one.
class UIPortIconExplorer : public UIPortIcon {
 public:
  void UpdateStatus() override;

 private:
  void Created() override;
  void ShowRivalColors(bool is_held_by_rival);

  Ref<Sprite> UISpriteThroneIcon, UISpriteThroneBG;

  OPTIONAL_FIELDS(UIPortIconExplorer, UISpriteThroneIcon, UISpriteThroneBG)
};

// Who holds the throne of an explorer's island, as seen by the player.
struct ThroneStatus {
  explicit ThroneStatus(const TaskInst& island);

  ThroneInst* Record = nullptr;
  bool IsTaken = false, IsMine = false, IsHeldByRival = false;
  // Returns the rewards for holding the throne during this number of rounds. A round lasts ThroneRewardTime seconds.
  ProductStacks RewardsFor(int rounds) const;

  int RoundsToGather = 0;  // how many rewards of the throne the player can collect now
  std::string Name;        // name of the tribe that holds the throne, or empty
};
