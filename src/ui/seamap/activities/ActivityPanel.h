#pragma once

#include "model/avatars/AvatarInst.h"
#include "net/protocol/PendingRequest.h"
#include "ui/seamap/map/MapPanel.h"

class ActivityInst;
struct TaskData;

// Base of the panels from which the player joins the battle of an activity.
class ActivityPanel : public MapPanel {
 protected:
  void Created() override;
  void Join(ActivityInst& activity);      // one at a time
  void JoinHunt(ActivityInst& activity);  // the same for a boss who may have left, and who takes power
  virtual void OnJoinRefused() {}

  PendingRequest m_joining;

 private:
  RecordPtr<ActivityInst> m_activity_to_join;
};

// The boss of a hunt, as a record that a card can show.
class HuntedBoss {
 public:
  HuntedBoss() = default;
  explicit HuntedBoss(const ActivityInst& activity);

  AvatarInst* Inst() const { return m_avatar; }  // null when the tables name none
  const TaskData* Task = nullptr;

 private:
  TemporaryAvatar m_avatar;
};
