#pragma once

#include <map>
#include <vector>

#include "scene/Ticker.h"
#include "scene/ai/AvatarAI.h"

class Building;
class GameBehaviour;

// The day of a villager: works where a building asks for it, carries what it has made, strolls and sleeps.
class AvatarAIWorker : public AvatarAI {
 public:
  bool IsWaitingMode = false;                      // a building has parked it
  bool IsResident = false;                         // of the scene: it strolls like one of a tribe
  std::vector<Ref<GameBehaviour>> WaitTargetList;  // those that have asked for it, in that order
  Ref<GameBehaviour> CurBindTarget;                // where it brings its goods
  float CurWorkingTime = 0;
  std::map<int, int> Products;  // what it carries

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
  void OnUpdateBuildingPos();

  float DefaultIdleTime = 5;  // before it thinks of something to do
  int m_product_id = 0;
  float m_total_work_time = -1;  // below 0: that of the product
  Ref<GameBehaviour> m_cur_working_target;
  Ticker m_ticker;

  FIELDS(AvatarAIWorker, DefaultIdleTime)
};
