#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class ShareInfo;
class TaskInst;

ENUM(ShareType, None = 0, PortDiscover = 5, PortCarrier = 6, PortTransport = 7, IslandExplorer = 8, PortMarket = 9,
     VIP = 100, NewHorse = 101, EquipEvolution = 102, SkillEvolution = 103, SeedFarm = 104, Port = 105, Island = 106,
     ThreeStar = 107, Elite = 108, RankRaise = 109)
ENUM(ShareState, None = 0, Running = 1, Expired = 8, Finished = 9, Deleted = 100)

// An achievement that a tribe shows to other players, or a request for help. What ProtoID stands for depends on the
// type, for example a horse or a box.
class ShareInst : public RecordOf<ShareInst, ShareInfo, RecordKind::ShareInst> {
 public:
  int TaskInstID = 0;         // for a request for help: id of the task that it is about
  int FinishTribeInstID = 0;  // id of the tribe that has fulfilled the request for help
  int Grade = 0;              // depends on the type: the grade of a port or level, a VIP level, or a rank
  float LifeTime = 0;         // seconds
  bool ToWorld = false;       // all players see the share, not only the tribe's fans
  std::string TribeName;
  int ShareCount = 0;       // meant for the number of tribes that are helping, but nothing reads it
  double CreateTimeOA = 0;  // when the share was created, in days since 30 December 1899
  double FinishTimeOA = 0;  // when another tribe has fulfilled the request for help
  // If the type is PortCarrier: the goods that a merchant wants. If it is IslandExplorer: goods that a helper gets as a
  // reward for winning the battle.
  std::vector<int> ProductIDs;
  std::vector<int> ProductNums;

  static inline Event<ShareInst&> OnShareInstChangeStateData;

  ShareType MyType() const { return ShareType(Type); }
  ShareState MyState() const { return ShareState(State); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime FinishTime() const { return ToDate(FinishTimeOA); }
  TaskInst* MyTaskInst() const;
  TribeInst* FinishTribeInst() const;
  ProductStacks Products() const;                // ProductIDs and ProductNums as one list of stacks
  std::optional<ProductStacks> Rewards() const;  // what a tribe gets for helping; nullopt until the tables are loaded

  float RemainTime() const;  // seconds
  void SetRemainTime(float seconds);
  bool ChangeState(ShareState state);
  void AddShareCount();
  void RemoveShareCount();
  bool CheckShareAvailible();              // removes the share and returns false if its time is over
  bool TryFinishShare(int tribe_inst_id);  // notes that this tribe has filled the box that needed help
};

class ShareInfo : public BaseInfo<ShareInst> {
 public:
  static inline Event<ShareInst&> OnCreateShareInstData;

  static bool UpdateInst(ShareInst& inst);
  static bool RemoveInst(ShareInst& inst, bool delete_db);
  static void ClearAll();

  static ShareInst* GenerateShareInst(bool to_world, int proto_id, int grade, int tribe_inst_id, ShareType btype,
                                      int task_inst_id, float life_time, const ProductStacks& products);

  // Creates the record of an achievement. The servers show it to other players.
  static void ShareAchievement(int tribe_inst_id, ShareType type, int proto_id, int grade = 0) {
    GenerateShareInst(false, proto_id, grade, tribe_inst_id, type, 0, 0, {});
  }

  // Returns the shares of this type that all players can see at present. A share is an achievement or a request for
  // help.
  static std::vector<ShareInst*> GetWorldShares(ShareType stype);
  static void AddToWorldDB(ShareInst& inst);
  static void RemoveFromWorldDB(ShareInst& inst);

 private:
  static inline std::map<int, std::map<int, RecordPtr<ShareInst>>> m_world_share_insts;
};
