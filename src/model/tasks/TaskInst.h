#pragma once

#include <array>
#include <optional>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"
#include "model/tasks/BoxInst.h"

class ShareInst;
class TaskInfo;
struct TaskData;
struct TaskEventType;
struct TaskType;

ENUM(TaskState, None = 0, HelpMe = 1, Waiting = 3, Running = 4, Achieved = 5)

// A tribe's progress in one task, such as a port on the sea map or a level.
class TaskInst : public RecordOf<TaskInst, TaskInfo, RecordKind::TaskInst> {
 public:
  // Usually the number of stars that the player has won. In a level of a chapter, each bit stands for one star.
  int FinishStars = 0;
  double FinishTimeOA = 0;
  int BindTribeInstID = 0;  // despite its name: id of the request for help with this task (ShareInst)
  double BindTribeTimeOA = 0;
  // Despite its name, the id of the task's current target, such as the box that a ship searches for.
  int CurEnermyTribeID = 0;
  // Start of the task's countdown, which lasts TotalTime seconds.
  double LastUpdateTimeOA = 0;
  double LastStartTimeOA = 0;
  int ResetCountToday = 0;
  int CurRootSpot = 0;  // the point of its route that the boat or ship has reached
  int TotalFinishCount = 0;
  // How often the task was completed on the day of LastStartTimeOA. ResetLevel sets the count back to 0.
  int FinishCountToday = 0;
  int Point = 0;  // the money on board of a transport (hits by pirates reduce it); in an endless tower, the floor
  int Grade = 0;
  int TribeID = 0;  // id of the table row of the tribe that holds the place
  double LastResetTimeOA = 0;
  std::array<int, 3> ResourceRates{};

  static inline Event<TaskInst&> OnTaskEnermyTribeUpdate;
  static inline Event<TaskInst&> OnTaskBoatGoForward;
  static inline Event<TaskInst&> OnTaskEventGo;
  static inline Event<TaskInst&> OnTaskEventAchieved;
  static inline Event<TaskInst&> OnTaskEventFinish;

  const TaskData* MyData() const;
  TaskState MyState() const { return TaskState(State); }
  DateTime LastUpdateTime() const { return ToDate(LastUpdateTimeOA); }
  DateTime LastStartTime() const { return ToDate(LastStartTimeOA); }
  DateTime LastResetTime() const { return ToDate(LastResetTimeOA); }
  DateTime FinishTime() const { return ToDate(FinishTimeOA); }
  std::vector<BoxInst*> BoxInstList() const;

  // Stars
  int GetFinishStars() const;
  bool HasAllStars() const;
  int GetChildTaskCurStars(int difficulty) const;
  int GetChildTaskTotalStars(int difficulty) const;

  // Some tasks may be played only a few times a day, but the player can buy more plays. Lost battles do not count as
  // plays.
  int GetFinishCountToday();
  void AddFinishCount();              // counts one more play for today
  void AddFinishCountWithoutReset();  // counts one more play for the day of LastStartTime, even if that day is over
  void UpdateStartTime();
  int GetRemainCountToday();
  bool HasPlaysToday();  // the task may be played again today
  int GetResetCountToday();
  void AddResetCount();
  int GetRemainResetLevelCountToday();
  ProductStack GetLevelResetPrice();
  ProductStack GetLevelSkipPrice(int times) const;
  bool ResetLevel();
  // Skipping a level means to get its rewards without a fight. Levels that cost no power cannot be skipped.
  bool CanBeSkipped() const;
  bool SkipLevel(int times, PayWith pay_with);
  bool FinishTask(int stars, bool has_reward, std::optional<ProductStacks>& reward_list);

  // Timer and target
  float TotalTime() const;  // how long the current state lasts, in seconds; 0 if it has no end
  float RemainTime() const;
  void SetRemainTime(float seconds);
  bool SetEnermyID(int target_id, bool update_time);
  int GetCurGrade() const;
  // Whether a visitor, such as a boss, has taken the place of the task's usual enemy.
  bool HasVisitor() const;
  bool CheckTaskEventAvalibleNow();

  // The tree of tasks
  TaskInst* FindParentInst(TaskType task_type) const;
  std::vector<TaskInst*> GetChilds(int parent_id, TaskEventType event_type) const;

  // Boat
  ProductStack GetForwardResources() const;    // the price of the boat's next step
  ProductStacks GetFinishBoatRewards() const;  // what the tribe gets when the boat arrives
  bool GoForwardBoat(PayWith pay_with);

  // Pirates take `point` coins from a transport. Returns false if the transport had no money on board.
  bool ReducePoint(int point);

  // Requests for help
  std::vector<ShareInst*> GetCurShareInstList() const;
  bool DoHelpMe(bool to_world, bool use_diamond);

  // The event of a port or an island, such as the visit of a merchant. These functions are in TaskInstEvents.cpp.
  TaskState CheckPortEventState();  // ends or starts the event if it is time, and returns its state
  bool StartPortEvent(IfTooEarly if_too_early);
  bool GoPortEvent(int tribe_inst_id, int box_inst_id, PayWith pay_with, std::optional<ProductStacks>& reward_list);
  bool TryAchievePortEvent(bool use_diamond);
  bool TryFinishPortEvent(std::optional<ProductStacks>& reward_list);
  ProductStacks PortEventFinishRewards() const;
  bool GeneratePortEvent();
  int GetPortEventFinishCount() const;
  int GetTotalRootStepsByParentIsland() const;
  BoxInst* FindBoxInst(int box_inst_id) const;
  std::vector<BoxInst*> GetBoxInstListByPosition(int position) const;
  void ClearRootBoxList(BoxType exclude_type);

 private:
  bool EarnsChapterReward(int stars) const;
  ProductStacks PayRewards(TribeInst& tribe, const TaskData& row) const;
  float TotalTimeOfMerchant() const;
  void ArriveByBoat(TribeInst& tribe);

  TaskEventType EventType() const;
  bool IsWon() const { return FinishStars > 0; }
  void UpdateMerchant();  // for events of the types Carrier and Market
  void UpdateTransport();
  void RestartTimerFromItsEnd();  // moves the start of the timer (LastUpdateTime) forward by TotalTime
  void AchieveEvent();
  void EndEvent();
  // Steps of a running event. DeliverBox and DeliverAllBoxes are for events of the type Carrier, TakeBox is for the
  // type Market, and SailOn for the type Transport.
  bool DeliverBox(int tribe_inst_id, int box_inst_id, PayWith pay_with, std::optional<ProductStacks>& reward_list);
  void DeliverAllBoxes();
  bool TakeBox(int box_inst_id, std::optional<ProductStacks>& reward_list);
  bool SailOn();
};

class TaskInfo : public BaseInfo<TaskInst> {
 public:
  static inline Event<int /*inst_id*/, int /*proto_id*/> OnTaskInstRemove;

  static bool UpdateInst(TaskInst& inst);
  static bool RemoveInst(TaskInst& inst, bool delete_db);

  static bool ValidTaskByMasterGrade(int tribe_inst_id, int task_id);
  static bool ValidTaskByParent(int tribe_inst_id, int task_id);
  // Whether the player has got far enough to reach the task. The lowest floor of a tower is always reached.
  static bool IsReached(int tribe_inst_id, int task_id);
  static bool IsOpen(int tribe_inst_id, int task_id);  // the task is reached, and the tribe's grade is high enough
  static bool CanFightAgain(const TribeInst& tribe, const TaskData& row);
};
