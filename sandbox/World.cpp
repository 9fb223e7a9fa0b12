#include "sandbox/World.h"

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"

namespace {

constexpr int ChiefProtoID = 901;
constexpr int FirstWarriors[] = {301, 302};
constexpr int FormationGroups = 3;

template <class Record>
Record* Add(TribeInst& tribe, int proto_id) {
  Record* record = Create<Record>();
  record->ID = Record::Collection::GetNewInstID();
  record->ProtoID = proto_id;
  record->TribeInstID = tribe.ID;
  return record;
}

// Every seat of the three formations exists; the fighters take the first ones.
void SeatFighters(TribeInst& tribe) {
  const auto& common = CommonManager::MyCommonData();
  const auto add_seats = [&tribe](int group, bool for_heroes, int count, const std::vector<int>& fighters) {
    for (int place = 0; place < count; ++place) {
      PositionInst* seat = Add<PositionInst>(tribe, place + (for_heroes ? 100 : 0) + 10000 * group);
      seat->GroupID = group;
      seat->Position = place;
      if (static_cast<std::size_t>(place) < fighters.size())
        seat->AvatarInstID = fighters[static_cast<std::size_t>(place)];
      PositionInfo::UpdateInst(*seat);
    }
  };
  std::vector<int> heroes, warriors;
  for (const AvatarInst* avatar : tribe.AvatarInstList()) {
    (avatar->ID == tribe.MasterInstID ? heroes : warriors).push_back(avatar->ID);
  }
  for (int group = 0; group < FormationGroups; ++group) {
    add_seats(group, false, common.MaxFighterCount, warriors);
    add_seats(group, true, common.MaxHeroCount, heroes);
  }
}

template <class... Records>
void CountFrom(int first) {
  (Records::Collection::SetLastInstID(first - Records::Collection::FirstLocalID), ...);
}

}  // namespace

void CountRecordsAsServersDo() {
  CountFrom<TribeInst, AvatarInst, BuildingInst, StorageInst, QueueInst, EquipInst, AttribInst, PositionInst, TaskInst,
            MissionInst, IslandInst, BoxInst, OrderInst, CombatInst>(1000);
}

TribeInst* FoundTribe(int account, const std::string& name) {
  TribeInst* tribe =
      TribeInfo::GenerateTribeInst(account, CommonManager::PlayerTribeProtoID, 1, name, 0, ChiefProtoID, true);
  tribe->TotalDatas = true;
  tribe->Power = tribe->MaxPower();
  for (const int warrior : FirstWarriors) AvatarInfo::GenerateAvatarInst(warrior, tribe->ID, 1, "", true, false);
  SeatFighters(*tribe);

  // The first battle has been won: the client would begin with it.
  TaskInst* first_battle = Add<TaskInst>(*tribe, CommonManager::FirstTaskProtoID);
  first_battle->FinishStars = 1;
  first_battle->TotalFinishCount = 1;
  TaskInfo::UpdateInst(*first_battle);
  return tribe;
}
