#pragma once

#include <map>
#include <string>
#include <vector>

#include "data/rows/TaskRows.h"
#include "model/buildings/BuildingInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/TribeRequest.h"
#include "tests/platform/LogWatch.h"
#include "tests/sandbox/OwnWorld.h"

struct Habits {
  std::vector<int> Visits;  // hours of the day
  int Battles = 0;          // in each; with all around it, one takes two minutes
  int Boldness = 0;         // by how many grades a level may be above his warriors, and he still wins
  bool BuysWorkshops = true;
};

// A player who comes every day, and does all that he can in his time. The sandbox answers him without a client in
// between, and he keeps a diary.
class Regular : public OwnWorld {
 protected:
  explicit Regular(Habits habits);

  struct Purse {
    int Earned = 0, Saved = 0;
  };
  struct Day {
    int Grades = 0, Levels = 0, Buildings = 0, Goals = 0;  // reached, won, raised and met; not those of every day
    int Bought = 0;                                        // further buildings
    int Orders = 0;
    Purse Coins, Woods;
    std::string Diary;

    bool HasNews() const { return Grades + Levels + Buildings + Goals + Bought > 0; }
  };
  Day PlayDay();
  // What these days would bring with other luck, and with further buildings that he got as a gift. The world is then as
  // it was before.
  int ImagineCoins(int days, int luck, const std::vector<int>& gifts);

  const TribeInst& Tribe() const { return *m_tribe; }
  bool HasWonAllLevels() const;

 private:
  void PlayVisit();
  void Pass(double seconds);
  void Note(const std::string& news) { m_day.Diary += news + ", "; }

  // The sandbox's answer is only seen in the tribe.
  template <class... Values>
  void Ask(NetProtocol id, const Values&... values);

  void Gather();
  void FillOrders();
  void Remember(const ProductStacks& ordered, int times = 1);
  ProductStacks LackingForOrders() const;
  int StockOf(int product_id) const;  // with what is being made
  bool Make(const ProductData& product);
  void StockUp();
  void Build();
  void BuyBuildings();
  void ChangeState(const BuildingInst& building, BuildingInstState next);

  void Train();
  void Welcome();
  void BreakEggs();
  int GradeOfWarriors() const;

  void PursueGoals();
  int StateOf(const MissionInst& goal) const;
  int PlaysToday(int levels) const;
  std::vector<BuildingInst*> StandingBuildings() const;
  void Count(std::string_view kind, int target, int count);
  void Sail(const MissionInst& goal);

  bool CanWin(const TaskData& row) const;
  const TaskData* ChooseLevel(int battles_left) const;
  void Win(const TaskData& level);

  const LogWatch m_log;
  const Habits m_habits;
  Inbox m_inbox;
  GameServer m_server{m_inbox, nullptr};
  const std::vector<Answer> m_answers = AllAnswers();
  TribeInst* m_tribe = nullptr;
  std::map<int, int> m_ordered;  // by product, of late
  Day m_day;
};
