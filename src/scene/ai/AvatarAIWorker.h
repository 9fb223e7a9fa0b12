#pragma once

#include <map>
#include <vector>

#include "scene/Ticker.h"
#include "scene/ai/AvatarAI.h"

class Building;
class GameBehaviour;

// The AI of villagers. They work where a building has asked for them, carry goods home, and otherwise walk about or
// sleep.
class AvatarAIWorker : public AvatarAI {
 public:
  bool IsWaitingMode = false;  // waits at a building, and does nothing else
  // Whether the scene has a place for this villager (WorldManager::InitAvatarList). Visitors have no such place.
  bool IsResident = false;
  std::vector<Ref<GameBehaviour>> WaitTargetList;  // the buildings to which the worker has to go, in this order
  Ref<GameBehaviour> CurBindTarget;                // the building that the worker works for, or carries goods to
  float CurWorkingTime = 0;
  std::map<int, int> Products;  // the goods that the worker carries: amounts by product ID

  int ProductID() const { return m_product_id; }
  GameBehaviour* CurWorkingTarget() const { return m_cur_working_target.Get(); }
  float TotalWorkingTime() const;

  void AttachWorkQueue(GameBehaviour& target);
  void RemoveWorkQueue(GameBehaviour& target);
  void ClearWaitTargetList();
  void DoCheckIn(GameBehaviour& target);
  void BeginWork(GameBehaviour& target, int product_id);
  void EndWork();
  void StartCarrying(int product_id, int count);
  void StopCarrying();
  void BackToHome();
  void RandomWalk(float min_x, float max_x);

 private:
  void Created() override;
  void Step(float seconds) override;
  void GoToNextWork();
  void PassTime();
  void PassTimeNear(Building& building);
  void OnUpdateBuildingPos();

  float DefaultIdleTime = 5;  // seconds that a worker without work stands still before he walks about or naps
  int m_product_id = 0;
  float m_total_work_time = -1;  // seconds; if below 0, as long as the product takes to make
  Ref<GameBehaviour> m_cur_working_target;
  Ticker m_ticker;

  FIELDS(AvatarAIWorker, DefaultIdleTime)
};
