#pragma once

#include "model/tasks/TaskInst.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/routes/UIFalseBoat.h"

class ThroneInst;
class UIBoatTransport;

// A port on the map. Until it is won it shows how far its boat has come; then what its event is doing, with the ships
// that belong to that.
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
  bool NeedsPlayer() const;
  void ShowShip(TaskState away);
  void CreateMyShip(UIFalseBoat::Voyage voyage);
  void ShowTransport();
  void ShowExploration();
  void OnClickFinishWithoutDiamond();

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

// The island at a route's end, with the tribe that sits on its throne.
class UIPortIconExplorer : public UIPortIcon {
 public:
  void UpdateStatus() override;

 private:
  void Created() override;

  Ref<Sprite> UISpriteThroneIcon, UISpriteThroneBG;

  OPTIONAL_FIELDS(UIPortIconExplorer, UISpriteThroneIcon, UISpriteThroneBG)
};

// Who sits on the throne of an explorer's island.
struct ThroneStatus {
  explicit ThroneStatus(const TaskInst& island);

  ThroneInst* Throne = nullptr;
  bool IsTaken = false, IsMine = false, IsHeldByRival = false;
  int RoundsToGather = 0;  // that the player can gather
  std::string Name;        // empty for nobody
};
