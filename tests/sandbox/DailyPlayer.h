#pragma once

#include <map>
#include <string>
#include <vector>

#include "data/rows/TaskRows.h"
#include "model/buildings/BuildingInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/TribeRequest.h"
#include "tests/platform/LogWatch.h"
#include "tests/sandbox/SandboxWorldTest.h"

// How much and how well the simulated player plays.
struct Habits {
  std::vector<int> Hours;  // the player plays at these hours of each day
  int Battles = 0;         // the most battles in one session; they begin two minutes apart
  int GradesAhead = 0;     // the player wins levels whose grade is up to this much above that of the warriors
  bool BuysWorkshops = true;
};

// Simulates a player who plays every day, and improves the village and the warriors as soon as the tribe can afford it.
// Requests go directly to the handlers of the sandbox, without a client. The tests then check the progress.
class DailyPlayer : public SandboxWorldTest {
 protected:
  explicit DailyPlayer(Habits habits);

  struct Balance {
    int Earned = 0, Saved = 0;
  };
  struct Day {
    int Grades = 0;     // grades that the tribe has gained
    int Levels = 0;     // levels won for the first time
    int Buildings = 0;  // upgrades of buildings
    int Goals = 0;      // finished missions, without the daily ones
    int Bought = 0;     // buildings bought
    int Orders = 0;     // orders delivered
    Balance Coins, Woods;
    std::string Diary;

    bool HasProgress() const { return Grades + Levels + Buildings + Goals + Bought > 0; }
  };
  Day PlayDay();
  // Returns the coins that the tribe would earn in this number of days if it got these buildings as a gift. The seed
  // decides the random numbers. Restores the world at the end.
  int SimulateCoins(int days, int seed, const std::vector<int>& gifts);

  const TribeInst& Tribe() const { return *m_tribe; }
  bool HasWonAllLevels() const;

 private:
  void PlaySession();
  void AdvanceClock(double seconds);
  void AddToDiary(const std::string& news) { m_day.Diary += news + ", "; }

  // Lets the sandbox handle a request. Ignores the reply, because the handler has already changed the tribe.
  template <class... Values>
  void SendRequest(NetProtocol id, const Values&... values);

  void Gather();
  void FillOrders();
  void CountOrdered(const ProductStacks& ordered, int times = 1);
  ProductStacks MissingForOrders() const;
  int StockOf(int product_id) const;  // including products in production
  bool Produce(const ProductData& product);
  void FillWorkshops();
  void Build();
  void BuyBuildings();
  void ChangeState(const BuildingInst& building, BuildingInstState next);

  void TrainWarriors();
  void RecruitAndAddStars();
  void BreakEggs();
  int GradeOfWarriors() const;

  void CountAndFinishMissions();
  int CurrentCountOf(const MissionInst& mission) const;
  int PlaysToday(int difficulty) const;
  std::vector<BuildingInst*> FinishedBuildings() const;
  void CountForMissions(std::string_view kind, int target, int count);
  void MoveBoat(const MissionInst& mission);

  bool CanWin(const TaskData& row) const;
  const TaskData* ChooseLevel(int battles_left) const;
  void WinBattle(const TaskData& level);

  const LogWatch m_log;
  const Habits m_habits;
  Inbox m_inbox;
  GameServer m_server{m_inbox, nullptr};
  const std::vector<Answer> m_answers = AllAnswers();
  TribeInst* m_tribe = nullptr;
  // How many units of each product recent orders have needed, also as ingredients. The numbers are halved each day.
  std::map<int, int> m_ordered;
  Day m_day;
};
