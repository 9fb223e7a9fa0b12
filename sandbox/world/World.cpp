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
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Saved.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"

namespace {

template <class... Records>
struct Kinds {
  // Gives each kind of record a million ids of its own, so that records of different kinds have different ids.
  static void ReserveIDs() {
    constexpr int Million = 1'000'000;
    (Records::Collection::SetLastInstID((Records::MyKind + 1) * Million - Records::Collection::FirstLocalID), ...);
  }
  static void ResetIDs() { (Records::Collection::SetLastInstID(0), ...); }
};
using AllKinds = Kinds<TribeInst, AvatarInst, BuildingInst, StorageInst, QueueInst, EquipInst, AttribInst, PositionInst,
                       TaskInst, MissionInst, IslandInst, BoxInst, OrderInst, CombatInst, ActionInst, ThroneInst,
                       MailInst, FriendInst, FansInst, ShareInst, MessageInst, ActivityInst, PlayerInst>;

// Makes changes that the classes in src/model leave to a server, such as storing the coins that a tribe gets.
struct ServerRules : Listener {
  ServerRules() {
    Listen(BuildingInfo::OnBuildingStorageAdded, [](BuildingInst& building, int product, int count) {
      StorageInst* stack = building.GetRelateObjByProtoID<StorageInst>(product);
      if (!stack) {
        stack = &CreateRecord<StorageInst>(building.TribeInstID, product);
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
      // A share is a call for help or an achievement of a tribe. Calls for help have a life time already. Achievements
      // get theirs here, and are shown to all players.
      if (share.LifeTime > 0) return;
      share.ToWorld = true;
      share.LifeTime = Day;
      share.TribeName = share.MyTribeInst()->Name;
      ShareInfo::AddToWorldDB(share);
    });
    Listen(IslandInfo::OnIslandChangeTarget, [](IslandInst& island) { ChooseTribute(island); });
    // Each time a tribe gains experience, raises its heroes to the tribe's grade.
    Listen(TribeInst::OnTribeInstAddExp, [](TribeInst& tribe) {
      for (AvatarInst* hero : tribe.RecruitedAvatars(AvatarType::Hero)) {
        if (hero->Grade < tribe.Grade) hero->SyncExpAndGrade(tribe.Exp, tribe.Grade);
      }
    });
  }
};

// Returns the rules that currently apply. They exist only between BeginWorld and EndWorld.
std::optional<ServerRules>& TheServerRules() {
  static std::optional<ServerRules> rules;
  return rules;
}

Persistent<Random> dice("Dice", Random(1));

}  // namespace

// Loads the tables, and then the saved world or a new one.
bool BeginWorld(const std::function<bool()>& load_saved_world) {
  LocalDataManager::Instance().LoadData();
  const bool can_read_tables = Resources::Damage().empty();
  if (!can_read_tables) return false;
  TheServerRules().emplace();  // creates the ServerRules, which react to changes of the tribes from now on
  AllKinds::ReserveIDs();      // each kind of record gets a range of ids of its own
  const bool is_loaded = load_saved_world && load_saved_world();
  if (!is_loaded) {
    AllKinds::ReserveIDs();  // restores the ranges of ids, which an invalid file may have changed
    CreateComputerTribes();
  }
  // New worlds need this, and so do some worlds that older versions have saved.
  GiveNeighboursDefenders();
  GiveNeighboursGoods();
  return true;
}

void EndWorld() {
  ClearWorld();
  TheServerRules().reset();
  AllKinds::ResetIDs();
}

Random& Dice() { return *dice; }

void Grant(TribeInst& tribe, const ProductStacks& rewards) {
  tribe.AddStorage(rewards, DiamondEventType::TaskReward);
  GrantExpAndWarriors(tribe, rewards);
}

// Gives the tribe the experience and the warriors in a list of rewards, and ignores all other products.
void GrantExpAndWarriors(TribeInst& tribe, const ProductStacks& rewards) {
  for (const ProductStack& reward : rewards) {
    const ProductData* row = reward.MyData();
    if (!row) continue;
    if (row->MyType() == ProductType::TribeExp) tribe.DoAddExp(reward.Count);
    if (row->MyType() != ProductType::Warrior) continue;
    const bool is_new = EnlistNewcomer(tribe, row->ID) != nullptr;
    if (is_new) continue;
    // The tribe already has this warrior, so it gets the goods that he would cost.
    tribe.AddStorage(row->ResourceID1, row->ResourceNum1, DiamondEventType::TaskReward);
  }
}

AvatarInst* Enlist(TribeInst& tribe, int proto_id, int grade, const std::string& name) {
  AvatarInst* avatar =
      AvatarInfo::GenerateAvatarInst(proto_id, tribe.ID, grade, name, /*permanent=*/true, /*auto_push=*/false);
  if (!avatar) return nullptr;
  avatar->SkillGrades.clear();
  // Creates the attributes' records now. Otherwise, client and server could later create them with different ids.
  for (const int attribute : RefinedAttributes()) avatar->AddAttribInstValueByOrder(AttribType(attribute), 0);
  return avatar;
}

AvatarInst* EnlistNewcomer(TribeInst& tribe, int proto_id) {
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  const bool is_hero = row && row->MyType() == AvatarType::Hero;
  AvatarInst* newcomer = Enlist(tribe, proto_id, is_hero ? tribe.Grade : 1);
  PlaceOrdersOfWarriors(tribe);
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
