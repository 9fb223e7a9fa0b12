#include "sandbox/world/World.h"

#include <optional>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Saved.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"

namespace {

template <class... Records>
struct Kinds {
  // Each kind has a million ids of its own, so that one which is taken for another kind's finds nothing. All are far
  // from the ids of rows, and from those that clients count from.
  static void ShareOutIDs() {
    constexpr int Million = 1'000'000;
    (Records::Collection::SetLastInstID((Records::MyKind + 1) * Million - Records::Collection::FirstLocalID), ...);
  }
  static void CountIDsAsClientsDo() { (Records::Collection::SetLastInstID(0), ...); }
};
using KindsOfTheWorld =
    Kinds<TribeInst, AvatarInst, BuildingInst, StorageInst, QueueInst, EquipInst, AttribInst, PositionInst, TaskInst,
          MissionInst, IslandInst, BoxInst, OrderInst, CombatInst, ActionInst, ThroneInst, MailInst, FriendInst,
          FansInst, ShareInst, MessageInst, ActivityInst, PlayerInst>;

// The model leaves some things to servers: the first stack of a product, to count money, to spread news, what islands
// pay, and heroes.
struct Storekeeper : Listener {
  Storekeeper() {
    Listen(BuildingInfo::OnBuildingStorageAdded, [](BuildingInst& building, int product, int count) {
      StorageInst* stack = building.GetRelateObjByProtoID<StorageInst>(product);
      if (!stack) {
        stack = &MakeRecord<StorageInst>(building.TribeInstID, product);
        stack->BuildingInstID = building.ID;
        StorageInfo::UpdateInst(*stack);
        stack->SetCount(count);
      } else if (product == CommonManager::MoneyProductID) {
        stack->SetCount(AddSaturating(stack->Count, count));
      }
    });
    Listen(BuildingInfo::OnBuldingStorageUsed, [](BuildingInst& building, int product, int count) {
      if (product != CommonManager::MoneyProductID) return;
      StorageInst* stack = building.GetRelateObjByProtoID<StorageInst>(product);
      stack->SetCount(AmountLeft(stack->Count, count));
    });
    Listen(ShareInfo::OnCreateShareInstData, [](ShareInst& share) {
      constexpr float Day = 24 * 3600;
      if (share.LifeTime > 0) return;  // a call for help
      share.ToWorld = true;
      share.LifeTime = Day;
      share.TribeName = share.MyTribeInst()->Name;
      ShareInfo::AddToWorldDB(share);
    });
    Listen(IslandInfo::OnIslandChangeTarget, [](IslandInst& island) { ChooseTribute(island); });
    // A client raises only the chief with the tribe. The other heroes keep pace with him.
    Listen(TribeInst::OnTribeInstAddExp, [](TribeInst& tribe) {
      for (AvatarInst* hero : tribe.RecruitedAvatars(AvatarType::Hero)) {
        if (hero->Grade < tribe.Grade) hero->SyncExpAndGrade(tribe.Exp, tribe.Grade);
      }
    });
  }
};

// While there is a world.
std::optional<Storekeeper>& TheStorekeeper() {
  static std::optional<Storekeeper> storekeeper;
  return storekeeper;
}

Kept<Random> dice("Dice", Random(1));

}  // namespace

bool BeginWorld(const std::function<bool()>& recall) {
  LocalDataManager::Instance().LoadData();
  if (!Resources::Damage().empty()) return false;
  TheStorekeeper().emplace();
  KindsOfTheWorld::ShareOutIDs();
  if (!recall || !recall()) {
    KindsOfTheWorld::ShareOutIDs();  // again, as a damaged world may have taken some
    FoundNeighbours();
  }
  GuardNeighbours();
  EndowNeighbours();
  return true;
}

void EndWorld() {
  ForgetWorld();
  TheStorekeeper().reset();
  KindsOfTheWorld::CountIDsAsClientsDo();
}

Random& Dice() { return *dice; }

void Grant(TribeInst& tribe, const ProductStacks& rewards) {
  tribe.AddStorage(rewards, DiamondEventType::TaskReward, 0, 0);
  GrantBeyondStock(tribe, rewards);
}

void GrantBeyondStock(TribeInst& tribe, const ProductStacks& rewards) {
  for (const ProductStack& reward : rewards) {
    const ProductData* row = reward.MyData();
    if (!row) continue;
    if (row->MyType() == ProductType::TribeExp) tribe.DoAddExp(reward.Count);
    // One who is there already comes as what he costs.
    if (row->MyType() == ProductType::Warrior && !EnlistNewcomer(tribe, row->ID)) {
      tribe.AddStorage(row->ResourceID1, row->ResourceNum1, DiamondEventType::TaskReward, 0, 0);
    }
  }
}

AvatarInst* Enlist(TribeInst& tribe, int proto_id, int grade, const std::string& name) {
  AvatarInst* avatar = AvatarInfo::GenerateAvatarInst(proto_id, tribe.ID, grade, name, true, false);
  if (!avatar) return nullptr;
  avatar->SkillGrades.clear();
  // Without these records, an order would make the client invent its own, which then hide those of the server.
  for (const int attribute : RefinedAttributes()) avatar->AddAttribInstValueByOrder(AttribType(attribute), 0);
  return avatar;
}

AvatarInst* EnlistNewcomer(TribeInst& tribe, int proto_id) {
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  AvatarInst* newcomer = Enlist(tribe, proto_id, row && row->MyType() == AvatarType::Hero ? tribe.Grade : 1);
  KeepOrdersOpen(tribe);
  return newcomer;
}

bool PayForWait(TribeInst& tribe, float seconds, DiamondEventType reason) {
  return CommonManager::ConvertTimeToDiamond(seconds) < 1 || tribe.SkipWait(seconds, reason);
}

const std::vector<int>& RefinedAttributes() {
  static const std::vector<int> attributes{AttribType::HP,       AttribType::AttPhysx, AttribType::AttMagic,
                                           AttribType::DefPhysx, AttribType::DefMagic, AttribType::DeDef};
  return attributes;
}
