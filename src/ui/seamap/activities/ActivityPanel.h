#pragma once

#include "model/avatars/AvatarInst.h"
#include "net/protocol/PendingRequest.h"
#include "ui/seamap/map/MapPanel.h"

class ActivityInst;
class PlayerInst;
struct TaskData;

// Base of the panels from which the player joins the battle against the boss of an activity.
class ActivityPanel : public MapPanel {
 protected:
  void Created() override;
  // Asks the server whether the player can join. If so, closes the panel and begins the battle. Does nothing while an
  // earlier request is pending.
  void Join(ActivityInst& activity);
  // Joins a hunt if its time is not over and the player has enough power. Shows a warning otherwise.
  void JoinHunt(ActivityInst& activity);
  virtual void OnJoinRefused() {}

  PendingRequest m_joining;

 private:
  void OnAnswerToJoin(int activity_inst_id, PlayerInst* player);

  RecordPtr<ActivityInst> m_activity_to_join;
};

// The boss of a hunt, as a temporary avatar for panels that show him.
class HuntedBoss {
 public:
  HuntedBoss() = default;
  explicit HuntedBoss(const ActivityInst& activity);

  AvatarInst* Inst() const { return m_avatar; }  // null if the tables have no boss for the hunt
  const TaskData* Task = nullptr;                // the level to which the boss belongs

 private:
  TemporaryAvatar m_avatar;
};
